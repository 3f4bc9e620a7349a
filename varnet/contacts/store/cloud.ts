/*
 * Keeps the list of outside contacts and, in the navigation entry "other", their number. After the
 * start the list changes only through setList, which keeps the two in step. getCloudList loads the
 * whole list, while addCloudPeople and deleteCloudPeople change one contact and report its uid to
 * onNews, so that a load under way can take account of it. After the wait, `answers` tells whether
 * the load still counts.
 */
import { action, runInAction } from 'mobx';
import { isResSuccess } from '../../shared/answers/answer';
import { exceptNews, freshAnswers } from '../../shared/answers/fresh-answers';
import type { Latest } from '../../shared/answers/latest';
import { getText } from '../../shared/lang';
import { io } from '../../shared/page';
import type { UserRecord } from '../../shared/types';
import { list, type Rec, record, shortText, text } from '../../shared/values/read';
import { SCENE } from './directory';
import { keepUsers, markNews } from './keep-users';
import type { Navigation } from './navigation';
import type { ExternalContact, PageNav, States } from './states';

const QUERY: PageNav = { id: 'query', text: 'colonyQuery.title', icon: 'company', mark: 0 };

function contactOf(user: Rec): ExternalContact {
  // Where the server has no record of the person, this one tells of the relation, and `uid` is the user's own.
  const uid = text(user.exuid) ?? text(user.uid) ?? '';
  // `||` and not `??`, so that an empty name also gets the text for an unknown contact.
  const name = shortText(user.name) || getText('contactsGroup.error.err', '未知联系人');
  const avatar = text(user.avatar) ?? '';
  return { uid, name, avatar, avatar_url: text(user.avatar_url) ?? '' };
}

/** People of other organisations whom the user may write to. */
export function cloudContacts(
  { cloud: state }: States,
  { setLeftNavData }: Pick<Navigation, 'setLeftNavData'>,
  answers: Latest,
) {
  const { onNews, ask } = freshAnswers();

  // Callers run this inside an action, because it writes both the list and the navigation.
  function setList(contacts: readonly ExternalContact[]): void {
    state.cloudList = contacts;
    setLeftNavData({ id: 'other', data: { number: contacts.length } });
  }

  const init = action('数据初始化', (): void => {
    state.cloudList = [];
    state.cloudPageNav = [QUERY];
  });
  // Gives the state its query entry at creation, before anything is loaded.
  init();

  return {
    init,

    getCloudList: action('获取联系人列表', async (): Promise<Rec> => {
      const counts = answers.join();
      const query = { sceneName: SCENE, verify_status: '0' };
      // The mark is made before the request and handed to keepUsers with the answer, so it covers
      // the whole wait.
      const newsOf = markNews();
      const { answer, isOld } = await ask<Rec>(() => io().cloudContacts.GoGetUserList(query));
      if (!isResSuccess(answer) || !counts()) return answer;
      const users = list(answer.datas).map(record);
      // What follows an `await` no longer runs inside the outer action, so the writes need one of
      // their own.
      runInAction(() => {
        // Rows with an `exuid` are kept out: they carry the user's own `uid`, and the contact's
        // data would be filed under it.
        keepUsers(
          users.filter(({ exuid }) => !exuid),
          newsOf,
        );
        const told = users.map(contactOf);
        setList(exceptNews(told, state.cloudList, ({ uid }) => uid, isOld));
      });
      return answer;
    }),

    addCloudPeople: action(
      '添加联系人',
      ({ datas: user }: { datas?: Partial<UserRecord> }): boolean => {
        if (!user?.uid) return false;
        const { uid, name = '', avatar = '', avatarUrl: avatar_url = '' } = user;
        onNews(uid);
        const contact = { uid, name, avatar, avatar_url, mark: 1 };
        const isKnown = state.cloudList.some((one) => one.uid === uid);
        setList(
          isKnown
            ? state.cloudList.map((one) => (one.uid === uid ? contact : one))
            : [...state.cloudList, contact],
        );
        // True only for a contact who wasn't listed. A known one is replaced in his place, and the
        // number stays the same.
        return !isKnown;
      },
    ),

    deleteCloudPeople: action('删除联系人', (uid: string): true | null => {
      onNews(uid);
      const others = state.cloudList.filter((one) => one.uid !== uid);
      // An equal length means that nobody had this uid. Then nothing is written, and null says so.
      if (others.length === state.cloudList.length) return null;
      setList(others);
      return true;
    }),

    getColonyList: action('集群查询', (): Promise<Rec> => io().cloudContacts.GoGetClusterList()),

    setCloudPageNav: action(
      '设置右侧面板联系人按钮',
      ({ id, data }: { id: string; data: Partial<PageNav> }): void => {
        // An unknown id changes no entry; the others are kept as they are.
        state.cloudPageNav = state.cloudPageNav.map((one) =>
          one.id === id ? { ...one, ...data } : one,
        );
      },
    ),

    destroy: action('数据销毁', init),
  };
}
