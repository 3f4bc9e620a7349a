import { type Rec, text } from '../values/read';

/** What there is to tell of a group, by the server's names. */
export interface GroupNews {
  group_id: string;
  name?: string;
  /** File id and address of the picture. */
  icon?: string;
  avatar_url?: string;
  type?: string;
  /** "1": whoever finds it may join. */
  public_group?: string;
  /** The organisation that it belongs to. */
  host_cid?: string;
}

export interface NewGroup extends GroupNews {
  /** How the user belongs to it; absent for one that he has just made. */
  userType?: string;
}

export interface GroupRole extends GroupNews {
  /** How the user belongs to it from now on. */
  user_type?: string;
}

/** Reads an entry of a list, an answer or a push, which have names of their own for some fields. */
export function readGroup(group: Rec): GroupNews {
  const read = (...names: string[]) => names.map((name) => text(group[name])).find(Boolean);
  return {
    group_id: read('group_id') ?? '',
    name: read('group_name', 'name'),
    icon: read('group_icon', 'icon'),
    avatar_url: read('avatar_url'),
    type: read('group_type', 'type'),
    public_group: read('public_group'),
    host_cid: read('host_cid'),
  };
}
