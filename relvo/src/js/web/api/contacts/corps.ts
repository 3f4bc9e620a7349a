import { toString as toText } from 'lodash-es';
import { ask, type Scene } from '../../../helpers/ask';
import { isSuccess } from '../../../helpers/is-success';
import type { Rec } from '../../../types';
import { isRecord } from '../../../util/is-record';
import { records } from '../../../util/records';
import { SELF, type Socket, socketSymbol } from '../../data-handle/main';
import { getFile } from '../../fetch/file';
import { corpInfo } from '../../mask/contacts';
import type { FieldNames } from '../../mask/mask-min';
import { getCorpInfo } from '../../protocol/contacts';
import { COUNTS } from './depts';

export type CorpsQuery = Scene & {
  cids?: readonly string[];
  mask?: FieldNames;
  showCompanyNumbers?: boolean;
};

/** The department that is the whole organisation. */
const ROOT = '0';

async function addLogoUrl(corp: Rec, fid: unknown): Promise<void> {
  const { url } = await getFile({ fid });
  corp.logo_url = url;
}

async function addCounts(facade: Socket, corp: Rec): Promise<void> {
  const { contacts } = facade[socketSymbol][SELF];
  const query = { other_cid: toText(corp.cid), dept_ids: [ROOT], mask: COUNTS };
  const [dept] = records((await contacts.GoGetDeptInfo(query)).depts);
  const counts = isRecord(dept?.datas) ? dept.datas : {};
  for (const name of COUNTS) corp[name] = toText(counts[name]);
}

/** Organisations by id, each with its logo and, if wanted, how many people work there. */
export function getCorps(
  facade: Socket,
  { showCompanyNumbers, mask: names, ...query }: CorpsQuery = {},
): Promise<Rec> {
  const mask = corpInfo.Get(names);
  const complete = async (corp: Rec): Promise<Rec> => {
    const data = corpInfo.GetObj(corp.datas, mask);
    const completed: Rec = { ...corp, data };
    // The contacts screen draws its organisations without logos.
    const hasLogo = data.logo && query.sceneName !== 'contacts_ferrow';
    await Promise.all([
      hasLogo && addLogoUrl(completed, data.logo),
      showCompanyNumbers && addCounts(facade, completed),
    ]);
    return completed;
  };
  const fnData = async (answer: Rec) =>
    isSuccess(answer)
      ? { ...answer, corps: await Promise.all(records(answer.corps).map(complete)) }
      : answer;
  return ask(facade, getCorpInfo, { ...query, mask }, { fnData });
}
