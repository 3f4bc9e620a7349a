/*
 * Lets the user choose among people whom the app lists by id. The ids are looked up through the
 * page's action, turned into picker items and shown as a flat tree without search; the choice
 * comes back as records of people.
 */
import type { PickerItem } from 'component-kit';
import { handsFree } from '../../../shared/answers/free-hands';
import { mainAction } from '../../../shared/page';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { type Group, organisation } from '../types';
import { choose, personOf } from './picker';
import { textsOf } from './switches';

/**
 * Stands in for max when it is missing, zero or not a number, since each of these is falsy after
 * Number.
 */
const MOST = 10;

const itemOf = (user: Rec): PickerItem => ({
  itemType: 'user',
  key: text(user.uid) ?? '',
  name: text(user.name) ?? '',
  account: text(user.account) ?? '',
  avatar: text(user.avatar_url) ?? '',
  avatarId: text(user.avatar) ?? '',
});

/** Only those whom the app names can be chosen. */
async function chooseOf(data: Rec, type: 'check' | 'radio', max?: number): Promise<Rec> {
  const uids = textsOf(data.users);
  // Taken before the lookup and asked after it: if the answer is no by then, the app gets a cancel
  // and no dialog opens.
  const mayAsk = handsFree();
  // Without ids nobody is looked up, and the picker opens with an empty tree.
  const answer = uids.length > 0 ? await mainAction()?.userInfo.getUserInfo(uids) : undefined;
  if (!mayAsk()) return { buttonType: 'cancel' };
  const { button, chosen } = await choose({
    type,
    title: text(data.title) ?? '',
    tree: list(answer?.users).map((user) => itemOf(record(user))),
    selectedList: textsOf(data.selectedUsers),
    disableKeys: textsOf(data.disabledUsers),
    searchShow: false,
    zIndex: text(data.zIndex) || undefined,
    ...(max && { max }),
  });
  return { buttonType: button, ...(chosen && { users: chosen.map(personOf) }) };
}

export const customContact: Group = {
  choose: organisation((data) => chooseOf({ ...record(data), selectedUsers: [] }, 'radio'), {
    opens: 'dialog',
  }),
  multipleChoose: organisation(
    (data) => chooseOf(record(data), 'check', Number(text(record(data).max)) || MOST),
    { opens: 'dialog' },
  ),
};
