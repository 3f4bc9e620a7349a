import { action, runInAction } from 'mobx';
import { isUnanswered } from '../../../shared/answers/answer';
import type { Latest } from '../../../shared/answers/latest';
import type { Rec } from '../../../shared/values/read';
import { io } from '../../io';
import { conversationOf, fileOf, type SearchEntry } from './entries';
import { filing, PAGE_SIZE } from './filing';
import { type BucketName, emptyBucket, type SearchState } from './state';

const FILES = '13';

interface Page {
  page?: number;
}

/** A conversation whose messages are wanted, all of them. */
interface Detail extends Page {
  id: string;
  data: SearchEntry;
}

/** One search for each kind. Only the newest of `searches` changes the state. */
export function results(state: SearchState, searches: Latest) {
  const file = filing(state);

  async function ask(
    names: readonly BucketName[],
    request: Promise<Rec>,
    take: (answer: Rec) => void,
  ): Promise<Rec> {
    runInAction(() => Object.assign(state, { loading: true, done: false }));
    const counts = searches.join();
    const answer = await request;
    runInAction(() => {
      state.loading = false;
      if (!counts()) return;
      if (isUnanswered(answer)) state.failed = true;
      for (const name of names) if (state[name].isOld) state[name] = emptyBucket;
      take(answer);
    });
    return answer;
  }

  const range = (page: number) => ({
    keyword: state.keyword,
    from: page * PAGE_SIZE,
    size: PAGE_SIZE,
  });
  const plain = (page: number) => ({ ...range(page), dontReqAvatarUrl: true });

  const setOpenAppId = action('设置要查看全部文章的公众号', (id: string | 0 = 0): void => {
    state.currAppId = id;
  });

  return {
    getSearchUser: action('搜素联系人', ({ page = 0 }: Page = {}) =>
      ask(
        ['searchUser'],
        io.search.GoSearchContacts(plain(page)),
        file.peers('searchUser', page, ({ uid }) => uid),
      ),
    ),
    getSearchGroup: action('搜索群聊', ({ page = 0 }: Page = {}) =>
      ask(
        ['searchGroup'],
        io.search.GoSearchGroup({ ...plain(page), search_public: '1' }),
        file.peers('searchGroup', page, ({ gid }) => gid),
      ),
    ),
    getSearchMsg: action('搜索聊天记录', ({ page = 0 }: Page = {}) =>
      ask(
        ['searchMsg'],
        io.search.GoSearchMsgAggs({ ...plain(page), part_size: state.searchSize }),
        file.messages('searchMsg', page, conversationOf, ({ gid, uid }) => gid ?? uid),
      ),
    ),
    getFileMsgs: action(
      '按消息类型搜索聊天记录',
      ({ page = 0, msg_type = FILES }: Page & { msg_type?: string } = {}) =>
        ask(
          ['v1FileMsgs'],
          io.search.GoV1SearchMsg({ ...range(page), msg_type }),
          file.messages('v1FileMsgs', page, fileOf, ({ svr_msg_id }) => svr_msg_id),
        ),
    ),
    getSearchApp: action('搜素公众号', () =>
      ask(
        ['searchApp', 'searchMini'],
        io.search.GoSearchApp({ keyword: state.keyword }),
        file.apps,
      ),
    ),
    setOpenAppId,
    getSearchAppMsg: action(
      '搜素公众号文章',
      ({ page = 0, app_id }: Page & { app_id?: string } = {}) => {
        if (app_id) setOpenAppId(app_id);
        const part = app_id ? { app_id } : { part_size: state.searchSize };
        return ask(
          ['searchAppMsg'],
          io.search.GoSearchAppMsg({ ...range(page), ...part }),
          app_id ? file.articles(app_id, page) : file.accounts(page),
        );
      },
    ),
    getSearchMsgSingle: action('搜索单人消息记录', ({ id: to_uid, data, page = 0 }: Detail) =>
      ask(
        ['searchMsgDetail'],
        io.search.GoSearchSingleMsg({ ...plain(page), to_uid }),
        file.detail(page, data),
      ),
    ),
    getSearchMsgGroup: action('搜索群消息记录', ({ id: gid, data, page = 0 }: Detail) =>
      ask(
        ['searchMsgDetail'],
        io.search.GoSearchGroupMsg({ ...plain(page), gid }),
        file.detail(page, data),
      ),
    ),
    msgDetailResult: file.msgDetailResult,
    resetMsgDetail: action('重置消息记录详情', (): void => {
      state.searchMsgDetail = emptyBucket;
    }),
  };
}

export type Results = ReturnType<typeof results>;
