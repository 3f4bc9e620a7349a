import { action, runInAction } from 'mobx';
import { isResSuccess, requestTip } from '../../../shared/request-tip';
import { type ToastCloser, toast } from '../../../shared/toast';
import type { CompanyConfig } from '../../../shared/types';
import { io } from '../../io';
import { NavigationActions } from './navigation';
import { sensitivePattern } from './sensitive-words';

const WRONG_OLD_PASSWORD = '10002012';

type Data = Record<string, unknown>;

/** What the organisation sets for its members. */
export abstract class CompanyActions extends NavigationActions {
  abstract setCloudNavs(apps: unknown, keepCurrent?: boolean): Promise<void>;

  /** It stays until the user closes it or tries again. */
  #closeWrongPassword: ToastCloser | undefined;

  readonly revisePwd = action('修改密码', async (data: { password: string; newPwd: string }) => {
    this.#closeWrongPassword?.();
    const { loginInfo } = this.loginInfo;
    const answer = await io.user.GoResetPwd({
      reset_type: '2',
      user_info: {
        cid: loginInfo.get('cid'),
        uid: loginInfo.get('uid'),
        new_password: data.newPwd,
        old_password: data.password,
      },
    });
    const errCode = answer.res.err_code;
    if (errCode === WRONG_OLD_PASSWORD) {
      this.#closeWrongPassword = toast.error({
        content: `${answer.err_msg ?? answer.res.err_msg}，请重新输入`,
        closable: true,
      });
    } else {
      requestTip.show({ errType: 'resetPwd', errCode });
    }
    return answer;
  });

  readonly getCompanyConfig = action('获取企业应用配置', async (keepCurrent?: boolean) => {
    const { app_conf, ...config } = (await io.user.GoGetUserConfig()) ?? {};
    void this.setCloudNavs(app_conf, keepCurrent);
    this.setCompanyConfig(config);
  });

  readonly getSensitive = action('获取敏感词数据', async () => {
    const answer = await io.user.GoGetSensitive();
    if (!isResSuccess(answer)) return answer;
    const { words = [] } = (answer.datas ?? {}) as { words?: string[] };
    const sorted = words.toSorted((one, other) => other.length - one.length);
    runInAction(() => {
      this.state.badWords = sorted;
      this.state.badWordsRegExp = sensitivePattern(sorted);
    });
    return answer;
  });

  readonly getCustomUserInfo = action('获取用户信息及管理员设置的展示模式', (uid: string) =>
    io.user.GoGetUserinfo({ target_uid: uid, web_support: 1 }),
  );

  readonly updateSensitive = action('上报敏感词', (report: Data) =>
    io.user.GoUpdateSensitive(report),
  );

  readonly deleteCloudPeople = action('删除联系人', ({ uid }: { uid: string }) =>
    io.cloudContacts.GoRemoveContacts({ contactor_uid: uid }),
  );

  readonly setCompanyConfigWater = action('设置企业配置中的水印', (value: unknown) => {
    const config = this.state.companyConfig;
    this.setCompanyConfig({
      ...config,
      corp_conf: { ...config.corp_conf, data_no_landing: value } as CompanyConfig['corp_conf'],
    });
  });

  readonly setCompanyConfig = action('设置企业应用配置', (config: CompanyConfig & Data = {}) => {
    this.state.companyConfig = config;
  });
}
