import { action, runInAction } from 'mobx';
import { freshAnswers } from '../../../shared/answers/fresh-answers';
import type { CompanyConfig } from '../../../shared/types';
import { isResSuccess } from '../../../shared/widgets/request-tip';
import { io } from '../../io';
import type { CloudNavs } from './cloud-navs';
import { sensitivePattern } from './sensitive-words';
import type { MainInfoState } from './state';

type Data = Record<string, unknown>;

/** What the organisation sets for its members. */
export function company(state: MainInfoState, { setCloudNavs }: Pick<CloudNavs, 'setCloudNavs'>) {
  const { onNews, since } = freshAnswers();

  const setCompanyConfig = action('设置企业应用配置', (config: CompanyConfig & Data = {}) => {
    state.companyConfig = config;
  });

  const setCompanyConfigWater = action('设置企业配置中的水印', (value: unknown) => {
    const config = state.companyConfig;
    setCompanyConfig({
      ...config,
      corp_conf: { ...config.corp_conf, data_no_landing: value } as CompanyConfig['corp_conf'],
    });
  });

  const getCompanyConfig = action('获取企业应用配置', async (keepCurrent?: boolean) => {
    const isOld = since();
    const { app_conf, ...config } = await io.user.GoGetUserConfig();
    void setCloudNavs(app_conf, keepCurrent);
    const { data_no_landing } = state.companyConfig.corp_conf ?? {};
    setCompanyConfig(config);
    if (isOld()) setCompanyConfigWater(data_no_landing);
  });

  return {
    setCompanyConfig,
    getCompanyConfig,
    reloadCloudNavs: (): Promise<void> => getCompanyConfig(true),

    setCompanyConfigWater: (value: unknown): void => {
      onNews();
      setCompanyConfigWater(value);
    },

    getSensitive: action('获取敏感词数据', async () => {
      const answer = await io.user.GoGetSensitive();
      if (!isResSuccess(answer)) return answer;
      const { words = [] } = (answer.datas ?? {}) as { words?: string[] };
      const sorted = words.toSorted((one, other) => other.length - one.length);
      runInAction(() => {
        state.badWords = sorted;
        state.badWordsRegExp = sensitivePattern(sorted);
      });
      return answer;
    }),

    updateSensitive: action('上报敏感词', (report: Data) => io.user.GoUpdateSensitive(report)),
  };
}
