import { compact, keyBy, toString as toText } from 'lodash-es';
import { ask, type Scene } from '../../helpers/ask';
import { decoratorTool } from '../../helpers/decorator-tool';
import { getData } from '../../helpers/get-data';
import { isSuccess } from '../../helpers/is-success';
import { isAnswered } from '../../helpers/outcome';
import type { Rec } from '../../types';
import { isRecord } from '../../util/is-record';
import { records } from '../../util/records';
import { SELF, Socket, socketSymbol } from '../data-handle/main';
import * as fetch from '../fetch/cloudContacts';
import { userList } from '../mask/cloudContacts';
import type { FieldNames } from '../mask/mask-min';
import { getUserList, isExUser } from '../protocol/cloudContacts';

const go = decoratorTool('cloudContacts');

/** External contacts, and the organisations that they come from. */
export class CloudContacts extends Socket {
  readonly GoGetClusterList = go('GoGetClusterList', fetch.getClusterList);

  readonly GoSearchCorpsUser = go(
    'GoSearchCorpsUser',
    async (data?: Parameters<typeof fetch.searchCorpsUser>[0]) => {
      const answer = await fetch.searchCorpsUser(data);
      if (!isSuccess(answer)) return answer;
      const corps = records(answer.datas).map((corp) => this.#withFlags(corp));
      return { ...answer, datas: await Promise.all(corps) };
    },
  );

  readonly GoSearchCorpUser = go(
    'GoSearchCorpUser',
    async (data?: Parameters<typeof fetch.searchCorpUser>[0]) => {
      const answer = await fetch.searchCorpUser(data);
      if (!isSuccess(answer) || !isRecord(answer.datas)) return answer;
      return { ...answer, datas: await this.#withFlags(answer.datas) };
    },
  );

  readonly GoSearchContacts = go('GoSearchContacts', fetch.searchContacts);
  readonly GoSearchGroup = go('GoSearchGroup', fetch.searchGroup);
  readonly GoAddContacts = go('GoAddContacts', fetch.addContacts);
  readonly GoRemoveContacts = go('GoRemoveContacts', fetch.removeContacts);

  /** The user's external contacts, as user records where the server has them. */
  readonly GoGetUserList = go('GoGetUserList', (query: Scene & { mask?: FieldNames } = {}) => {
    const mask = userList.Get(query.mask);
    const fnData = async (answer: Rec): Promise<Rec> => {
      if (!isSuccess(answer)) return answer;
      const contacts = records(answer.users).map(({ uid, datas }) =>
        userList.GetObj(datas, mask, { uid }),
      );
      const found = await this[socketSymbol][SELF].user.GoGetUserInfo({
        uids: compact(contacts.map(({ exuid }) => toText(exuid))),
        if_dept_list: '1',
        sceneName: query.sceneName,
      });
      // Contacts without names would look like people who are gone.
      if (!isAnswered(found)) return found;
      const users = keyBy(records(found.users), 'uid');
      return { ...answer, datas: contacts.map((one) => users[toText(one.exuid)] ?? one) };
    };
    return ask(this, getUserList, { mask }, { fnData });
  });

  /** Which of these users are external contacts? */
  readonly GoIsExUser = go('GoIsExUser', (data: { uids?: readonly unknown[] }) =>
    ask(this, isExUser, data),
  );

  /** Tells of people that were found whether they are contacts or colleagues already. */
  async #withFlags(found: Rec): Promise<Rec> {
    const hits = records(found.hits);
    const uids = compact(hits.map(({ uid }) => toText(uid)));
    if (uids.length === 0) return found;
    const data = { uids, if_dept_list: '0' };
    const flags = await getData({
      restData: { 'user.is_external_user': { data }, 'user.is_one_company': { data } },
      io: this[socketSymbol][SELF],
    });
    const flagOf = (name: string, { uid }: Rec) => flags[`user.${name}`]?.[toText(uid)];
    return {
      ...found,
      hits: hits.map((hit) => ({
        ...hit,
        is_external_user: flagOf('is_external_user', hit),
        is_one_company: flagOf('is_one_company', hit),
      })),
    };
  }
}
