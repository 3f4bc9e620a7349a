import type { Hub } from './hub';
import { announceKick, type KickReason } from './kicks';
import { passThrough } from './notices';
import { corpConfigOf } from './world/corp-config';
import { colleagues, partnerClouds } from './world/directory';
import { SINGLE } from './world/messages';
import type { Corp, World } from './world/world';

const CONFIG_CHANGED = '4001';
const LANDING_CHANGED = '40011';
const ACCOUNT_CHANGED = '10001';
const PARTNERS_CHANGED = '5001';
const CLOUDS_CHANGED = '50015';
const CORP_CHANGED = '50016';

/** `conv_status` of a person who can't be written to any more. */
const GONE = { disabled: '0', deleted: '2' } as const;

/** What administrators do at their console, with the notices that everybody concerned gets. */
export class Administrator {
  constructor(
    private readonly world: World,
    private readonly hub: Hub,
  ) {}

  /** Whether files of messages may be kept on devices. */
  allowFilesOnDevices(cid: string, isAllowed: boolean): void {
    const data_no_landing = isAllowed ? '0' : '1';
    corpConfigOf(this.world, cid).corp_conf.data_no_landing = data_no_landing;
    this.#tellCorp(cid, CONFIG_CHANGED, { event: LANDING_CHANGED, datas: { data_no_landing } });
  }

  /** Closes an account: its devices have to go, and who talked with the person hears of it. */
  close(uid: string, how: keyof typeof GONE): void {
    const user = this.world.users.get(uid);
    if (!user) throw new Error(`There is no user ${uid}`);
    user.disabled = true;
    this.#sendOff(uid, how);
    for (const { kind, ids } of this.world.conversations.values()) {
      if (kind !== SINGLE || !ids.includes(uid)) continue;
      const peer = ids.find((id) => id !== uid) ?? '';
      passThrough(this.hub, peer, ACCOUNT_CHANGED, { to_uid: uid, conv_status: GONE[how] });
    }
  }

  /** Takes an organisation out of the cluster, or back in. */
  connect(cid: string, isConnected: boolean): void {
    this.#corp(cid).disabled = !isConnected;
    if (!isConnected) {
      for (const { uid } of colleagues(this.world, cid)) this.#sendOff(uid, 'corpDisabled');
    }
    for (const corp of this.world.corps.values()) {
      const datas = { cloud_list: partnerClouds(this.world, corp.cid) };
      this.#tellCorp(corp.cid, PARTNERS_CHANGED, { event: CLOUDS_CHANGED, datas });
    }
  }

  rename(cid: string, name: string): void {
    Object.assign(this.#corp(cid), { name, shortName: name });
    for (const corp of this.world.corps.values()) {
      this.#tellCorp(corp.cid, PARTNERS_CHANGED, { event: CORP_CHANGED, datas: { cid } });
    }
  }

  #corp(cid: string): Corp {
    const corp = this.world.corps.get(cid);
    if (!corp) throw new Error(`There is no organisation ${cid}`);
    return corp;
  }

  #sendOff(uid: string, reason: KickReason): void {
    for (const link of this.hub.of(uid)) announceKick(link, reason);
  }

  #tellCorp(cid: string, protocol: string, content: Record<string, unknown>): void {
    for (const { uid } of colleagues(this.world, cid)) {
      passThrough(this.hub, uid, protocol, content);
    }
  }
}
