/*
 * Sends searches to the server and completes their hits in place with what the answer lacks:
 * addresses of pictures, a mark for the own cloud, the departments of group members, the sender's
 * picture on group messages. Most searches go through `#search`, which takes out the caller's
 * picture option, makes the request and completes a successful answer before returning that same
 * object. Addresses and departments come from the neighbouring `user` and `contacts` sockets, and
 * a search still gives its hits where these are absent.
 */
import { get, toString as toText, uniq } from 'lodash-es';
import { decoratorTool } from '../../helpers/decorator-tool';
import { getApi } from '../../helpers/get-api';
import { isSuccess } from '../../helpers/is-success';
import type { CallHandle, Rec } from '../../types';
import { Cloud } from '../../util/cloud';
import { isRecord } from '../../util/is-record';
import { plainText } from '../../util/plain-text';
import { records } from '../../util/records';
import { fieldKeys, other } from '../const';
import { Socket } from '../data-handle/main';
import { binIntJsonParse } from '../data-handle/msg-analysis';
import { searchApp, searchAppMsg } from '../fetch/search/app';
import { commonGroup, searchGroup } from '../fetch/search/group';
import {
  searchAggsByDate,
  searchGroupAndSingMsg,
  searchGroupMsg,
  searchMsgAggs,
  searchSingleMsg,
  v1SearchMsg,
} from '../fetch/search/msg';
import {
  searchContacts,
  searchExactUsers,
  searchGroupUser,
  searchUser,
} from '../fetch/search/user';

const go = decoratorTool('search');

/** For callers who show no pictures. It isn't sent. */
type Options = { dontReqAvatarUrl?: unknown };

/**
 * Must hand out the answer's own records and not copies: completing writes to them, and later
 * steps fetch them again through another call.
 */
const hitsOf = (answer: unknown): Rec[] => records(get(answer, 'hits'));
const messagesOf = (conversation: Rec): Rec[] => hitsOf(conversation.part);

/** Is the person or group of the own cloud? */
function markCloud(hit: Rec, id: unknown): boolean {
  const isOwn = new Cloud(toText(id)).isEq();
  // YES goes to the own cloud: the tests expect '1' for an own id and '0' for a foreign one.
  hit[fieldKeys.isExContactor] = isOwn ? other.IS_EX_CONTACTOR_YES : other.IS_EX_CONTACTOR_NO;
  return isOwn;
}

/** Puts the picture of the sender on a group's message: the server gives that of the group. */
function takeSenderAvatar(message: Rec): void {
  // A message without a body keeps its picture. A readable body that names no picture gives empty
  // text, so that the group's isn't shown as the sender's.
  const body = message.msg_body && binIntJsonParse(message.msg_body);
  if (isRecord(body)) message.avatar = plainText(get(body, 'u.a'));
}

const withMessages = (conversation: Rec): Rec[] => [conversation, ...messagesOf(conversation)];

type Complete = (datas: unknown, addAvatarUrls: (hits: Rec[]) => Promise<void>) => Promise<void>;

const completePeople: Complete = async (datas, addAvatarUrls) => {
  await addAvatarUrls(hitsOf(datas));
  for (const person of hitsOf(datas)) markCloud(person, person.cid);
};

/** Search for people, groups, messages and apps. Hits keep the server's order. */
export class Search extends Socket {
  /**
   * Initialisers may call `#search` because private methods exist before the first field is set.
   * `#addAvatarUrls` is a field set further down, so it may be read only once a search runs, not
   * here.
   */
  readonly GoSearchUser = this.#search('GoSearchUser', searchUser, (datas, addAvatarUrls) =>
    addAvatarUrls(hitsOf(datas)),
  );

  /** The bare answer: only its count is read. */
  readonly GoCommonGroup = commonGroup;

  readonly GoSearchGroup = this.#search(
    'GoSearchGroup',
    searchGroup,
    async (datas, addAvatarUrls) => {
      await addAvatarUrls(hitsOf(datas));
      for (const group of hitsOf(datas)) {
        // A group of the own cloud keeps the type that the server gave.
        if (!markCloud(group, group.gid)) group.type = other.GROUP_TYPE_OUTTER;
      }
    },
  );

  readonly GoSearchGroupUser = this.#search(
    'GoSearchGroupUser',
    searchGroupUser,
    async (datas, addAvatarUrls) => {
      const members = hitsOf(datas);
      await addAvatarUrls(members);
      for (const member of members) markCloud(member, member.cid);
      // One look-up for each member, all started together, so the search waits for the slowest and
      // not for their sum.
      await Promise.all(members.map((member) => this.#addDepartments(member)));
    },
  );

  readonly GoSearchSingleMsg = this.#search(
    'GoSearchSingleMsg',
    searchSingleMsg,
    (datas, addAvatarUrls) => addAvatarUrls(hitsOf(datas)),
  );

  readonly GoSearchGroupMsg = this.#search(
    'GoSearchGroupMsg',
    searchGroupMsg,
    async (datas, addAvatarUrls) => {
      // Must come before the addresses are fetched, since these go by `avatar`.
      hitsOf(datas).forEach(takeSenderAvatar);
      await addAvatarUrls(hitsOf(datas));
    },
  );

  readonly GoSearchGroupAndSingleMsg = this.#search(
    'GoSearchGroupAndSingleMsg',
    searchGroupAndSingMsg,
    async (datas, addAvatarUrls) => {
      const groups = hitsOf(get(datas, 'group'));
      groups.flatMap(messagesOf).forEach(takeSenderAvatar);
      // Groups, single conversations and their messages form one list, and so one look-up.
      // Messages of single conversations keep the picture they came with.
      await addAvatarUrls([...groups, ...hitsOf(get(datas, 'single'))].flatMap(withMessages));
    },
  );

  readonly GoSearchMsgAggs = go(
    'GoSearchMsgAggs',
    async (data: Parameters<typeof searchMsgAggs>[0] & Options = {}): Promise<Rec> => {
      const { dontReqAvatarUrl, ...fields } = data;
      const answer = await searchMsgAggs(fields);
      // Only hits with a picture count here, so the others get no `avatar_url` at all, unlike in
      // `#addAvatarUrls`. Pictures a, b and b lead to one request for a and b.
      const pictured = hitsOf(answer.datas)
        .flatMap(withMessages)
        .filter((hit) => hit.avatar);
      if (dontReqAvatarUrl || pictured.length === 0) return answer;
      const fids = uniq(pictured.map((hit) => toText(hit.avatar)));
      const found = await getApi(this)(['user', 'GoGetUserAvatarUrls'])?.({ fids });
      if (!isRecord(found?.datas)) return answer;
      for (const hit of pictured) hit.avatar_url = toText(found.datas[toText(hit.avatar)]);
      return answer;
    },
  );

  readonly GoV1SearchMsg = go('GoV1SearchMsg', v1SearchMsg);
  readonly GoSearchContacts = this.#search('GoSearchContacts', searchContacts, completePeople);

  /** Completes the people that a search has found, in place. */
  readonly packResDatas = async (result: Rec, dontReqAvatarUrl?: unknown): Promise<void> =>
    completePeople(result.datas, dontReqAvatarUrl ? async () => {} : this.#addAvatarUrls);

  readonly GoSearchExactUsers = this.#search(
    'GoSearchExactUsers',
    searchExactUsers,
    completePeople,
  );
  readonly GoSearchApp = go('GoSearchApp', searchApp);
  readonly GoSearchAppMsg = go('GoSearchAppMsg', searchAppMsg);
  readonly GoSearchAggsByDate = go('GoSearchAggsByDate', searchAggsByDate);

  /** A search whose successful answer is completed for display. */
  #search<Data extends object>(
    name: string,
    call: (data?: Data) => CallHandle,
    complete: Complete,
  ) {
    return go(name, async (data?: Data & Options): Promise<Rec> => {
      // Copied first, because the option is deleted below and the caller's object must keep it.
      // Without data this gives an empty object.
      const fields = Object.assign({}, data);
      const skipsAvatars = fields.dontReqAvatarUrl;
      delete fields.dontReqAvatarUrl;
      const answer = await call(fields);
      if (isSuccess(answer)) {
        // Skipping pictures replaces just this one step: marks, types and departments are still
        // filled in.
        await complete(answer.datas, skipsAvatars ? async () => {} : this.#addAvatarUrls);
      }
      return answer;
    });
  }

  readonly #addAvatarUrls = async (hits: Rec[]): Promise<void> => {
    const listed: unknown = await getApi(this)(['user', '_getUserAvatarUrls'])?.(hits, 'avatar');
    // Matched by position: the list must hold one entry for each hit, in the same order. A missing
    // entry, or no `user` socket, gives an empty address.
    for (const [index, hit] of hits.entries()) {
      hit.avatar_url = toText(get(listed, [index, 'avatar_url']));
    }
  };

  async #addDepartments(member: Rec): Promise<void> {
    const { uid, cid } = member;
    const getDeptList = getApi(this)(['contacts', 'GoGetUserDeptList']);
    // Without a `contacts` socket, or when the look-up is answered with a failure, the member goes
    // without a department list and the search still succeeds.
    const answer = await getDeptList?.({ corp_user: { uid, cid } });
    if (answer && isSuccess(answer)) member[fieldKeys.deptListKey] = answer.dept_list;
  }
}
