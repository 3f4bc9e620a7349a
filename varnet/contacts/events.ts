/*
 * Ties the page's event bus to the contacts store. Some handlers hand the event's data straight to
 * a store action; others first compare it with the state, for instance to close the detail when
 * what it shows goes away. News about partner organisations leads to a fresh request, whose answer
 * is compared with the ids known before it. New marks are then set in the navigation and on the
 * organisations themselves.
 */
import { isResSuccess } from '../shared/answers/answer';
import { contactKey } from '../shared/app-config';
import { bus, mainAction } from '../shared/page';
import { contacts } from '../shared/page/event-names';
import type { UserRecord } from '../shared/types';
import { list, record, text } from '../shared/values/read';
import { noteNewLine } from './line';
import { clusterEntry, findCompany } from './nav/organisations';
import { colonyQuery } from './query';
import { refreshGroup } from './show-group';
import { store } from './store';

const OTHER = 'other';
const CLUSTER = 'collapse';

/**
 * A detail without a type makes the right half fall back to its placeholder picture.
 */
const chooseNothing = (): void => store.action.contacts.setDetail({ type: null });

/** Asks for the cluster anew. Answers the organisations that have joined it since. */
async function refreshCluster(): Promise<string[]> {
  const { state, action } = store;
  // Copied before the request, because colconList is live state and the comparison needs the ids
  // from before. With a and b known and a, b and c in the answer, only c is returned.
  const known = new Set(state.contacts.colconList.keys());
  const answer = await action.contacts.getCollapse(true);
  // A failed answer counts as no news: the entry stays as it is and nobody gets a mark.
  if (!isResSuccess(answer)) return [];
  const entry = clusterEntry(answer);
  // Without an entry the cluster's line is hidden, not removed, so a later answer can bring it
  // back.
  if (entry) action.contacts.setCollapse('front', entry);
  else action.contacts.setLeftNavData({ id: CLUSTER, data: { visible: false } });
  return list(record(answer.datas).corp_list)
    .map((corp) => text(record(corp).cid) ?? '')
    .filter((cid) => !known.has(cid));
}

/** The user's own organisation may be the one that has another name now. */
async function refreshCompany(): Promise<void> {
  const { entry } = await findCompany();
  if (entry) store.action.contacts.setCollapse('front', entry);
}

async function markNewOrgs(): Promise<void> {
  const { action } = store;
  // Not awaited, so a slow answer about the company doesn't hold up the marks below.
  void refreshCompany();
  const joined = await refreshCluster();
  if (joined.length === 0) return;
  // The news is marked on three levels: the tab, the cluster's entry and each organisation that
  // joined. Opening an organisation in partners.tsx sets all three back.
  mainAction()?.mainInfo.setNavByKey(contactKey, { mark: 1 });
  action.contacts.setLeftNavData({ id: CLUSTER, data: { mark: 1 } });
  for (const cid of joined) action.contacts.setLeftCollData({ cid, data: { mark: 1 } });
}

function addContact(user: Partial<UserRecord> | undefined): void {
  const { action, state } = store;
  // The store action's result decides: if it is falsy, the mark isn't raised.
  if (!user || !action.cloud.addCloudPeople({ datas: user })) return;
  const entry = state.contacts.collapseList.find(({ id }) => id === OTHER);
  // The mark is a counter here: a missing one becomes 1, and 2 becomes 3. Number also turns the
  // true that setMark can store into 1.
  action.contacts.setLeftNavData({ id: OTHER, data: { mark: Number(entry?.mark ?? 0) + 1 } });
}

function removeContact({ uid }: { uid: string }): void {
  const isGone = store.action.cloud.deleteCloudPeople(uid);
  // Closes the card only if it still shows this person.
  if (isGone && store.state.contacts.contactsDetail._id === uid) chooseNothing();
}

/** Bound once, for the life of the page, whether or not the screen shows. */
export function listenToModules(): void {
  bus()?.listen({
    pellinWebSocketRebirth: noteNewLine,
    [contacts.cloudEntryVisible](change) {
      // Closes the summary of outside contacts before its entry changes, whether the entry is
      // about to appear or to vanish.
      if (store.state.contacts.contactsDetail.id === OTHER) chooseNothing();
      store.action.contacts.setLeftNavData(change);
      // The user can have outside contacts now, and so may have partner organisations.
      if (change.data.visible) void refreshCluster();
    },
    [contacts.deleteExternalUser]: removeContact,
    [contacts.colonyQuery]: colonyQuery,
    // An event without a mark means "set it", hence the default; 0 or false clears it.
    [contacts.setMark]: ({ id, mark = true }) =>
      store.action.contacts.setLeftNavData({ id, data: { mark } }),
    [contacts.setMarkColl]: ({ cid, mark = true }) =>
      store.action.contacts.setLeftCollData({ cid, data: { mark } }),
    [contacts.updateMark]: markNewOrgs,
    [contacts.addExternalUser]: addContact,
    [contacts.deleteGroup]({ id }) {
      // The detail is closed first, so the panel isn't left showing a group while it is taken out
      // of the store.
      if (store.state.contacts.contactsDetail._id === id) chooseNothing();
      store.action.contacts.deleteSelfGroup(id);
    },
    [contacts.addGroup]: store.action.contacts.addSelfGroup,
    [contacts.updateGroup](group) {
      // The store gets the new data before the refresh, which is told only the id.
      store.action.contacts.setGroupData(group);
      refreshGroup(group.group_id);
    },
    [contacts.setGroupType](group) {
      store.action.contacts.setGroupType(group);
      refreshGroup(group.group_id);
    },
    // The arrow drops whatever the event carries, so the action is called without arguments.
    [contacts.getCloudUserList]: () => store.action.cloud.getCloudList(),
    [contacts.getGroupList]: () => store.action.contacts.getSelfGroup(),
    [contacts.setCloudPageNav]: store.action.cloud.setCloudPageNav,
  });
}
