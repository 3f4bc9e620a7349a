import type { Commands } from '../handler';
import { type Fields, text, texts } from '../wire/fields';
import { type Bits, items } from '../wire/items';
import type { User } from '../world/world';

const USER: Bits = {
  uid: 0x1n,
  account: 0x2n,
  name: 0x4n,
  enname: 0x8n,
  gender: 0x10n,
  sign: 0x20n,
  email: 0x40n,
  avatar: 0x80n,
  birth: 0x200n,
  tel: 0x400n,
  desp: 0x800n,
  mobile: 0x1000n,
  create_time: 0x2000n,
  update_time: 0x4000n,
  status: 0x8000n,
  nation: 0x10000n,
  province: 0x20000n,
  city: 0x40000n,
  county: 0x80000n,
  address: 0x100000n,
  init_flag: 0x200000n,
  field_show_control: 0x800000n,
  label: 0x1000000n,
  canbe_chat: 0x2000000n,
};

export function userFields(user: User): Fields {
  return {
    uid: user.uid,
    account: user.account,
    name: user.name,
    enname: user.enName,
    email: user.email,
    avatar: user.avatar,
    mobile: user.phone,
    status: user.disabled ? '0' : '1',
    init_flag: user.choseOwnPassword ? '1' : '0',
    label: '0',
    canbe_chat: '1',
  };
}

export const commands: Commands = {
  '2008': (input, { world }) => {
    const users = texts(input.uids).flatMap((uid) => {
      const user = world.users.get(uid);
      return user ? [{ uid, datas: items(USER, text(input.mask), userFields(user)) }] : [];
    });
    return { users };
  },
};
