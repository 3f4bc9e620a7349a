/*
 * Keeps contacts of other organisations, and what was found in searching for them, in one
 * observable state. Adding and removing go through #change with a lookup from byRelation, which
 * tells from the relation on the server whether the change took effect. Searches write to the
 * state only on success; a failed one leaves it alone and shows the reason. searchPeopleList loads
 * a page, and searchResult merges it into searchDetail.
 */
import { action, runInAction } from 'mobx';
import { reasonOf } from '../../shared/answers/answer';
import { changes, type Lookup } from '../../shared/answers/changes';
import { guardState } from '../../shared/state';
import { list, type Rec, record, text } from '../../shared/values/read';
import { isResSuccess, requestTip } from '../../shared/widgets/request-tip';
import { io } from '../io';
import type { StoreState } from '.';

/** The other one has to agree first. */
export const WAITS = '10009322';
const PAGE_SIZE = 20;

/**
 * A function, so that each reset gets an object and a list of its own.
 */
const emptyDetail = () => ({
  /** Size of a page. */
  pageNumber: PAGE_SIZE,
  noMore: false,
  /** The last page loaded, from 0. */
  page: 0,
  total: 0,
  list: [] as readonly Rec[],
});

/** Contacts in other organisations. */
export class ShellCloudState {
  cloudList: readonly Rec[] = [];
  /** Organisations in which somebody was found, each with the first hits. */
  searchList: readonly Rec[] = [];
  /** What was found in one of them, page after page. */
  searchDetail = emptyDetail();

  constructor() {
    guardState(this);
  }
}

function showReason(answer: Rec): void {
  requestTip.show({ errMsg: reasonOf(answer), errStatus: 'error' });
}

/** Whether somebody is a contact, or is none, as the server tells. One who still has to agree is none. */
const byRelation = (uid: string, isWanted: boolean): Lookup => ({
  ask: () => io.cloudContacts.GoIsExUser({ uids: [uid] }),
  isDone(answer) {
    const told = list(answer.check_ret).map(record);
    // Needs an entry with this very uid and '1'. A list that doesn't name the uid means no
    // contact, which is what a removal wants.
    const isContact = told.some(
      (one) => text(one.uid) === uid && text(one.is_ex_contactor) === '1',
    );
    return isContact === isWanted;
  },
});

/** Adds, removes and finds people of other organisations. */
export class ShellCloudAction {
  readonly state: ShellCloudState;
  readonly #change = changes();

  constructor(states: Pick<StoreState, 'cloud'>) {
    this.state = states.cloud;
    this.init();
  }

  readonly init = action('数据初始化', (): void => {
    // Replaces the fields but keeps the state object, so those who hold it see the reset.
    Object.assign(this.state, { cloudList: [], searchList: [], searchDetail: emptyDetail() });
  });

  /** Also tells why it failed. */
  readonly addCloudPeople = action(
    '添加联系人',
    async ({ uid, text }: { uid: string; text: string }) => {
      const ask = () => io.cloudContacts.GoAddContacts({ contactor_uid: uid, text });
      const answer = await this.#change(uid, ask, byRelation(uid, true));
      // WAITS is no failure: the request has arrived and the other side must still agree, so the
      // caller gets the answer without a message.
      if (!isResSuccess(answer) && !isResSuccess(answer, WAITS)) showReason(answer);
      return answer;
    },
  );

  readonly deleteCloudPeople = action('删除联系人', async ({ uid }: { uid: string }) => {
    const ask = () => io.cloudContacts.GoRemoveContacts({ contactor_uid: uid });
    const answer = await this.#change(uid, ask, byRelation(uid, false));
    // Called whatever the outcome, unlike in addCloudPeople.
    requestTip.show({ errCode: answer.res.err_code, errType: 'deleteFriends' });
    return answer;
  });

  readonly searchContants = action('搜索联系人', async ({ value }: { value: string }) => {
    const answer = await io.cloudContacts.GoSearchCorpsUser({ keyword: value, size: '3' });
    if (!isResSuccess(answer)) return showReason(answer);
    // After an await the code no longer runs inside the action, so the write needs one of its own.
    runInAction(() => {
      this.state.searchList = list(answer.datas).map(record);
    });
  });

  readonly searchPeopleList = action(
    '搜索公司下成员',
    async ({ cid, value, page = 0 }: { cid: string; value: string; page?: number }) => {
      const size = this.state.searchDetail.pageNumber;
      // from counts hits and not pages: page 2 of size 20 starts at 40.
      const query = { target_cid: cid, from: page * size, keyword: value, size };
      const answer = await io.cloudContacts.GoSearchCorpUser(query);
      if (isResSuccess(answer)) this.searchResult({ datas: record(answer.datas), page });
      else showReason(answer);
    },
  );

  readonly searchResult = action(
    '搜索结果处理',
    ({ datas, page }: { datas: Rec; page: number }): void => {
      const detail = this.state.searchDetail;
      const hits = list(datas.hits).map(record);
      // Only a short page shows the end. With 40 hits, pages 0 and 1 are full, and the empty page
      // 2 sets noMore.
      const isLast = hits.length < detail.pageNumber;
      this.state.searchDetail = {
        ...detail,
        noMore: isLast || (page > 0 && detail.noMore),
        page,
        list: page > 0 ? [...detail.list, ...hits] : hits,
      };
    },
  );

  readonly clearSearchData = action('清理所有数据', (): void => {
    this.clearSearchDetail();
    this.state.searchList = [];
  });

  readonly clearSearchDetail = action('清理详情数据', (): void => {
    this.state.searchDetail = { ...this.state.searchDetail, list: [], page: 0 };
  });

  readonly destroy = action('数据销毁', (): void => this.init());
}
