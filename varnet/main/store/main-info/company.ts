/*
 * Fetches the organisation's settings and sensitive words, stores the last good answers and hands
 * the apps on to the navigation column. While a request runs, the kept answer fills the gap and
 * gives way to the server's. Apps from either source go through showApps, which puts them into the
 * column one list at a time. getCompanyConfig has to set opening before the request starts,
 * because the first list afterwards uses it up. Answers that arrive after the user has changed are
 * not applied.
 */
import { action, when } from 'mobx';
import { isLost } from '../../../shared/answers/answer';
import { idleHands } from '../../../shared/answers/free-hands';
import { freshAnswers } from '../../../shared/answers/fresh-answers';
import { inTurn } from '../../../shared/answers/in-turn';
import { Latest, type StillCounts } from '../../../shared/answers/latest';
import { renewal } from '../../../shared/answers/renewal';
import { loginText } from '../../../shared/page';
import type { CompanyConfig } from '../../../shared/types';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { isResSuccess } from '../../../shared/widgets/request-tip';
import { io } from '../../io';
import type { CloudNavs } from './cloud-navs';
import { keptAnswer } from './kept-answer';
import { sensitivePattern } from './sensitive-words';
import type { MainInfoState } from './state';

/** So long a file waits for the organisation's rules. */
const PATIENCE_MS = 60_000;

/** What the organisation sets for its members. */
export function company(
  state: MainInfoState,
  { setCloudNavs, renewCloudNavs }: Pick<CloudNavs, 'setCloudNavs' | 'renewCloudNavs'>,
) {
  const { onNews, since } = freshAnswers();
  const user = new Latest(() => loginText('uid'));
  const lastConfig = keptAnswer('user_config');
  const lastWords = keptAnswer('sensitive_words');

  const setCompanyConfig = action('设置企业应用配置', (config: CompanyConfig & Rec = {}) => {
    state.companyConfig = config;
  });

  // Spreads the old settings, so a value that arrives before any answer adds no err_code and the
  // settings still count as unknown.
  const setCompanyConfigWater = action('设置企业配置中的水印', (value: unknown) => {
    const config = state.companyConfig;
    setCompanyConfig({
      ...config,
      corp_conf: { ...config.corp_conf, data_no_landing: value } as CompanyConfig['corp_conf'],
    });
  });

  /** Only an answer of the server has a code. */
  const isConfigKnown = (): boolean => state.companyConfig.err_code !== undefined;

  const takeTurn = inTurn();
  /** The next apps open the first tab, unless the user is at work. Those after them move nobody. */
  let opening: { keepCurrent: boolean; isIdle: StillCounts } | undefined;

  function showApps(apps: unknown): void {
    // Taken and cleared before the turn comes, so that a second list in the queue can't open a tab
    // again.
    const first = opening;
    opening = undefined;
    void takeTurn(async () => {
      if (first) await setCloudNavs(apps, first.keepCurrent, first.isIdle);
      else renewCloudNavs(apps);
    });
  }

  /** The last known settings and apps count until the new ones are here. */
  async function recallConfig(counts: () => boolean): Promise<void> {
    const kept = await lastConfig.recall();
    // The server may have answered while the database was read; its settings must not be replaced
    // by older ones.
    if (!kept || !counts() || isConfigKnown()) return;
    const { app_conf, ...config } = kept;
    const { corp_conf } = state.companyConfig;
    // What the state already holds in corp_conf wins, such as a data_no_landing that was set while
    // the kept answer was being read.
    setCompanyConfig({ ...config, corp_conf: { ...record(config.corp_conf), ...corp_conf } });
    // What their badges counted then is long past.
    showApps(list(app_conf).map((app) => ({ ...record(app), mark: 0 })));
  }

  async function readConfig(): Promise<Rec> {
    const counts = user.join();
    // Taken before the request goes out, so that a change during the request makes its answer old.
    const isOld = since();
    const recalled = isConfigKnown() ? undefined : recallConfig(counts);
    const answer: Rec = await io.user.GoGetUserConfig();
    const { app_conf, ...config } = answer;
    const isNew = isResSuccess(answer);
    // Only after a failure is the kept answer waited for. If it brought apps, opening is used up;
    // if not, a login still gets its column and first tab, while a reload with keepCurrent leaves
    // the column alone.
    if (!isNew) await recalled;
    if (!counts()) return answer;
    if (isNew) showApps(list(app_conf));
    else if (opening?.keepCurrent === false) showApps(undefined);
    if (!isNew) return answer;
    // Kept whole, as recallConfig needs app_conf as well.
    lastConfig.keep(answer);
    // Saved before the new settings replace it. If '1' was set during the request and the answer
    // says '0', '1' stays.
    const { data_no_landing } = state.companyConfig.corp_conf ?? {};
    setCompanyConfig(config);
    if (isOld()) setCompanyConfigWater(data_no_landing);
    return answer;
  }
  const configRenewal = renewal('user config', readConfig);

  const getCompanyConfig = action('获取企业应用配置', (keepCurrent = false): Promise<Rec> => {
    opening = { keepCurrent, isIdle: idleHands() };
    configRenewal.doubt();
    return configRenewal.now();
  });

  const setWords = action((answer: Rec): void => {
    const words = list(record(answer.datas).words).flatMap((word) => text(word) ?? []);
    // Longer words come first because a pattern of alternatives takes the first that fits: with ab
    // before abc, the text abc would match only as ab.
    state.badWords = words.toSorted((one, other) => other.length - one.length);
    state.badWordsRegExp = sensitivePattern([...state.badWords]);
  });

  async function readWords(): Promise<Rec> {
    const counts = user.join();
    // Sent before the kept words are read, so reading them delays nothing; they are set before the
    // answer is awaited and can't overwrite it.
    const asked: Promise<Rec> = io.user.GoGetSensitive();
    const known = await lastWords.recall();
    if (counts() && known) setWords(known);
    const answer = await asked;
    if (!counts() || !isResSuccess(answer)) return answer;
    setWords(answer);
    lastWords.keep(answer);
    return answer;
  }
  const wordsRenewal = renewal('sensitive words', readWords);

  return {
    configRenewal,
    wordsRenewal,
    setCompanyConfig,
    getCompanyConfig,
    reloadCloudNavs: (): Promise<Rec> => getCompanyConfig(true),

    /** Whether the organisation's rules for files are known. Waits for them a while. */
    async knowsFileRules(): Promise<boolean> {
      if (isConfigKnown()) return true;
      // Gives false only when the time is up. A lost answer hands over to this same wait, since a
      // repeated request may still bring the settings.
      const isHere = when(isConfigKnown, { timeout: PATIENCE_MS }).then(
        () => true,
        () => false,
      );
      // Where the server refuses to tell, there are none.
      const answered = configRenewal.now().then((answer) => !isLost(answer) || isHere);
      return Promise.race([isHere, answered]);
    },

    setCompanyConfigWater: (value: unknown): void => {
      // Marks requests under way as old for this value, so that their answers don't undo it.
      onNews();
      setCompanyConfigWater(value);
    },

    getSensitive: action('获取敏感词数据', (): Promise<Rec> => {
      wordsRenewal.doubt();
      return wordsRenewal.now();
    }),

    updateSensitive: action('上报敏感词', (report: Rec) => io.user.GoUpdateSensitive(report)),
  };
}
