/*
 * Asks the server for the titles of the user's own organisation and of its partner organisations,
 * and puts them into the left navigation through setCollapse. useOrganisations runs
 * useOrganisation once for each of the two; that hook keeps the loading state, calls the finder
 * that it was given and hands back `retry`. A finder returns the raw answer beside the entry, so
 * that the hook can tell a failure from an answer with nothing to show. The question is asked on
 * mount and again whenever the value of useSeenLine changes.
 */
import { useStable } from 'component-kit/use-stable';
import ondrel from 'ondrel';
import { useEffect, useState } from 'react';
import { isResSuccess } from '../../shared/answers/answer';
import { useLatest } from '../../shared/answers/latest';
import { overdue } from '../../shared/answers/overdue';
import { loginText, mainState } from '../../shared/page';
import { list, number, type Rec, record, text } from '../../shared/values/read';
import { useSeenLine } from '../line';
import { store } from '../store';
import { DEPT } from '../store/navigation';
import type { NavEntry } from '../store/states';

/** "none": there is nothing to wait for. */
export type OrgState = 'loading' | 'failed' | 'none';

const orgEntry = (id: string, title: unknown, count: number): NavEntry => ({
  id,
  title: text(title) ?? '',
  type: DEPT,
  groupType: '1',
  number: count,
  visible: true,
});

/**
 * `entry` is missing after a failed answer and also after a good one without an organisation. Only
 * `answer` tells these two apart.
 */
interface Found {
  answer: Rec;
  entry?: NavEntry;
}

/** The user's organisation, if he has one. */
export async function findCompany(): Promise<Found> {
  const cid = loginText('cid');
  // Without a `cid` no request goes out. The made-up success lets the hook end at "none" and not
  // at "failed".
  if (!cid) return { answer: { err_code: ondrel.SUCCESS } };
  const answer = await store.action.contacts.getCompanyInfo(cid);
  if (!isResSuccess(answer)) return { answer };
  const corp = record(list(answer.corps)[0]);
  // The total less the disabled ones: 120 and 5 give 115.
  const members = number(corp.dept_mem_num) - number(corp.fdept_disabled_num);
  return { answer, entry: orgEntry('company', record(corp.data).cn_name, members) };
}

/** The title of the organisations that it works with, if there are any. */
export function clusterEntry({ datas }: Rec): NavEntry | undefined {
  const { corp_list, cluster_name, cluster_user_num } = record(datas);
  // No partners means no title, even if the answer names a cluster.
  if (list(corp_list).length === 0) return undefined;
  return orgEntry('collapse', cluster_name, number(cluster_user_num));
}

async function findCluster(): Promise<Found> {
  const answer = await store.action.contacts.getCollapse();
  return { answer, entry: isResSuccess(answer) ? clusterEntry(answer) : undefined };
}

function useOrganisation(id: string, find: typeof findCompany, isExpected: boolean) {
  const [state, setState] = useState<OrgState>(isExpected ? 'loading' : 'none');
  const latest = useLatest();
  const ask = useStable(() => {
    if (isExpected) setState('loading');
    void overdue.ask(`contacts ${id}`, async () => {
      const counts = latest.start();
      const { answer, entry } = await find();
      // An answer that no longer counts touches neither the navigation nor the state, but still
      // goes back to `overdue.ask`.
      if (!counts()) return answer;
      if (entry) store.action.contacts.setCollapse('front', entry);
      // A failure shows only where an entry was expected. With an empty `cloudList` a failed
      // cluster request still ends at "none".
      setState(isResSuccess(answer) || !isExpected ? 'none' : 'failed');
      return answer;
    });
  });
  const line = useSeenLine();
  // biome-ignore lint/correctness/useExhaustiveDependencies: another line makes it old
  useEffect(() => ask(), [line, ask]);
  return { id, state, retry: ask };
}

/** The titles that only the server knows. Their places are kept, so that nothing moves when they come. */
export function useOrganisations() {
  // Read on the first render only, since useState keeps its initial value. So the visibility of
  // "other" and the expectation for "collapse" agree as long as the component is mounted.
  const [isConnected] = useState(
    () => list(mainState()?.loginInfo.loginInfo.get('cloudList')).length > 0,
  );
  useEffect(() => {
    // Without partner organisations there are no outside contacts.
    const data = { visible: isConnected };
    store.action.contacts.setLeftNavData({ id: 'other', data });
  }, [isConnected]);
  return [
    useOrganisation('company', findCompany, true),
    useOrganisation('collapse', findCluster, isConnected),
  ];
}
