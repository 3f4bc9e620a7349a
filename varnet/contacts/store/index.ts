/*
 * Joins the parts of the contacts into one store with two states and a set of actions for each.
 * The parts that load lists share one `answers`, so a single stop in destroy covers them; follows
 * has its own and is stopped separately. `nav` is passed on because directory and cloud also write
 * into the navigation. The store hangs on globalThis, so a second evaluation of the module finds
 * the first one's data.
 */
import { action } from 'mobx';
import { Latest } from '../../shared/answers/latest';
import { packConfig } from '../../shared/app-config';
import { io, loginText } from '../../shared/page';
import type { Rec } from '../../shared/values/read';
import { cloudContacts } from './cloud';
import { directory, SCENE } from './directory';
import { follows } from './follows';
import { groups } from './groups';
import { FIRST_ENTRIES, navigation } from './navigation';
import { partners } from './partners';
import {
  ContactsCloudState,
  type ContactsDetail,
  ContactsState,
  NOTHING_CHOSEN,
  type States,
} from './states';

/** Everything that changes the contacts, by the names that the screens call. */
function createStore() {
  const state: States = { contacts: new ContactsState(), cloud: new ContactsCloudState() };
  const { contacts } = state;
  const answers = new Latest(() => loginText('uid'));
  const nav = navigation(contacts);
  // clearGroups and, below, stopFollowing are held back from the public actions; init and destroy
  // call them at the right moment.
  const { clear: clearGroups, ...groupActions } = groups(contacts, answers);
  const { stopFollowing, ...followActions } = follows(contacts);

  const init = action('数据初始化', (): void => {
    const { contactsList, visibleList, deptList, colconList } = contacts;
    // The maps are emptied and not replaced: directory took them out of the state when it was
    // created and would go on writing to the old ones.
    for (const tree of [contactsList, visibleList, deptList, colconList]) tree.clear();
    clearGroups();
    contacts.followList = [];
    contacts.contactsDetail = NOTHING_CHOSEN;
    contacts.collapseList = FIRST_ENTRIES;
  });
  init();

  const contactsActions = {
    init,
    ...nav,
    ...directory(contacts, nav, answers),
    ...partners(contacts, answers),
    ...groupActions,
    ...followActions,

    getCompanyInfo: action(
      '获取组织信息',
      (cid: string): Promise<Rec> =>
        io().contacts.GoGetCorpInfo({
          cids: [cid],
          sceneName: SCENE,
          showCompanyNumbers: packConfig.main.showCompanyNumbers,
        }),
    ),

    /** Panels read only what belongs to them: the rest may be of what was chosen before. */
    setDetail: action('更新详情信息', (detail: Partial<ContactsDetail> = {}): void => {
      const { type = '', groupType = '1', id = '', data, _id } = detail;
      const { data: known } = contacts.contactsDetail;
      // Only `data` is merged; other fields that are left out fall back to their defaults. After
      // `{ type: '-1' }` the `id` is empty and `groupType` is '1', but the earlier data is still
      // there.
      contacts.contactsDetail = { type, groupType, id, _id, data: { ...known, ...data } };
    }),

    destroy: action('数据销毁', (): void => {
      // Stopping comes before init, or a late answer could fill the emptied state again.
      answers.stop();
      stopFollowing();
      init();
    }),
  };
  return {
    state,
    action: { contacts: contactsActions, cloud: cloudContacts(state, nav, answers) },
  };
}

export type ContactsStore = ReturnType<typeof createStore>;

declare global {
  var __zxContactsStore__: ContactsStore | undefined;
}

/** One for the page, however often this module is loaded. */
export const store: ContactsStore = globalThis.__zxContactsStore__ ?? createStore();
globalThis.__zxContactsStore__ = store;
