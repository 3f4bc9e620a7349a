/*
 * Loads the organisations of the cluster into `colconList` and patches single ones there. A load
 * replaces the whole map, but `orgOf` first carries over the mark and the opened tree of each
 * organisation that is already known.
 */
import { action, runInAction } from 'mobx';
import { isResSuccess } from '../../shared/answers/answer';
import { freshAnswers } from '../../shared/answers/fresh-answers';
import type { Latest } from '../../shared/answers/latest';
import clientIdentity from '../../shared/app-config';
import { io, mainAction } from '../../shared/page';
import { patch, recordMap } from '../../shared/state';
import { list, type Rec, record, text } from '../../shared/values/read';
import type { ContactsState, PartnerOrg } from './states';

/** The organisations of the user's cluster. */
export function partners({ colconList }: ContactsState, answers: Latest) {
  const { onNews, ask } = freshAnswers();

  /** What was opened of an organisation stays open when the list is asked for again. */
  function orgOf(corp: Rec): PartnerOrg {
    const cid = text(corp.cid) ?? '';
    // Read while the old map still stands, before `replace`. An organisation seen for the first
    // time starts with mark 0 and an empty tree.
    const known = colconList.get(cid);
    return {
      cid,
      cn_name: text(corp.cn_name) ?? '',
      user_num: text(corp.user_num),
      mark: known?.mark ?? 0,
      nodes: known?.nodes ?? recordMap(),
    };
  }

  return {
    getCollapse: action(
      '获取集群信息和集群中所有的组织列表',
      async (isNews = false): Promise<Rec> => {
        if (isNews) onNews();
        // Joined before the request goes out, so that `counts` can tell afterwards whether this
        // call still matters.
        const counts = answers.join();
        const { cid, uid, serverIp: ip, token } = mainAction()?.loginInfo.getStorage() ?? {};
        const { client_ver, dev_type } = clientIdentity;
        const request = { cid, uid, client_ver, dev_type, ip, access_token: token };
        const { answer } = await ask<Rec>(() => io().contacts.GoGetCollapse(request));
        // A failed or outdated answer leaves the map as it was, yet the caller still gets it.
        if (!isResSuccess(answer) || !counts()) return answer;
        const orgs = list(record(answer.datas).corp_list).map((corp) => orgOf(record(corp)));
        // What follows an `await` is outside the action, hence `runInAction`. Organisations that
        // the answer lacks are dropped with their opened nodes.
        runInAction(() => colconList.replace(orgs.map((org) => [org.cid, org])));
        return answer;
      },
    ),

    setLeftCollData: action(
      '更新集群里外部组织数据',
      ({ cid, data = {} }: { cid: string; data?: Partial<PartnerOrg> }) =>
        void patch(colconList, cid, data),
    ),
  };
}
