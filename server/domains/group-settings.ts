/*
 * Changes what a group looks like and which rules it follows: avatar, name, notice and settings.
 * RULES ties each request field to a setting, its permitted values and the line that announces it,
 * and readSetting checks a value against it, for new groups too. A handler checks rights, changes
 * the group in place, and calls revised so that members get the new summary.
 */
import { notAllowed, ownGroup } from '../access';
import { deliver } from '../delivery';
import { say, summary, tell } from '../group-news';
import type { Call, Endpoints } from '../handler';
import { Refusal } from '../wire/answer';
import { type Fields, nested, text } from '../wire/fields';
import { body, CARD, senderOf } from '../world/body';
import { type Group, type GroupSettings, leads } from '../world/groups';
import { inGroup, type Message } from '../world/messages';
import { keepPortrait } from './files';

interface Rule {
  setting: keyof GroupSettings;
  /** The line that tells the members; not every rule has one. */
  tip?: string;
  /**
   * Each character is one permitted value; a rule without this takes '0' or '1'.
   */
  values?: string;
}

/** Request fields that set a rule of the group. */
const RULES = {
  history_setting: { setting: 'history' },
  validate_setting: { setting: 'validate', tip: 'updateValidate', values: '012' },
  at_all_setting: { setting: 'atAll', tip: 'updateAtAll' },
  display_dept_setting: { setting: 'displayDept' },
  update_group_only: { setting: 'updateOnly', tip: 'updateGroupOnly' },
  public_group: { setting: 'isPublic', tip: 'publicGroup' },
} satisfies Record<string, Rule>;

/** The setting that a request names in the field, or nothing. */
export function readSetting(input: Fields, field: keyof typeof RULES): Partial<GroupSettings> {
  // The annotation as Rule makes the optional values readable on entries that don't have it, so
  // the default can step in.
  const { setting, values = '01' }: Rule = RULES[field];
  const value = text(input[field]);
  if (!value) return {};
  // The length is tested because includes looks for substrings: '12' is found in '012' but is no
  // single value.
  if (value.length > 1 || !values.includes(value)) throw new Refusal('10005007', '群设置无效');
  return { [setting]: value };
}

/**
 * Only updateOnly '1' reserves the name and the avatar to leaders.
 */
const mayRename = (group: Group, uid: string) =>
  group.settings.updateOnly !== '1' || leads(group, uid);

/** Sends a new notice to the group as a message. An emptied notice sends none. */
function showNotice(call: Call, group: Group): void {
  // The stored announce is structured text, and only its groupNotice part is shown on the card. If
  // that is blank after trimming, no card is sent.
  const content = text(nested(group.announce).groupNotice).trim();
  if (!content) return;
  const card = { attachment: { head: { text: '群公告' }, body: { content } } };
  const message = body(CARD, [card], senderOf(call.me), call.world.now());
  deliver(call, inGroup(call.world, group.id), { from: call.me.uid, type: CARD, body: message });
}

/**
 * Call it after the change, as the summary is read from the group.
 */
function revised(call: Call, group: Group): void {
  group.infoVersion += 1;
  group.updated = call.world.now();
  tell(call, group, 'revised', summary(group));
}

export const endpoints: Endpoints = {
  'im/group/uploadGroupAvatar': async (input, call) => {
    const group = ownGroup(call, input.group_id);
    if (!mayRename(group, call.me.uid)) throw notAllowed();
    // The icon changes only after the portrait has been kept, so a failure here leaves the group
    // and its version alone.
    const { fid } = await keepPortrait(call);
    group.icon = fid;
    revised(call, group);
    say(call, group, 'updateIcon');
    return { fid };
  },

  'im/group/updateMemberGroupInfo': (input, call) => {
    const group = ownGroup(call, input.group_id);
    const name = text(input.name).trim();
    const hasNotice = input.announce !== undefined;
    const rules = Object.entries(RULES) as [keyof typeof RULES, Rule][];
    const asked = rules.filter(([field]) => text(input[field]) !== '');
    // Every value is checked before anything is changed, so validate_setting '3' refuses the
    // request while a name sent with it is still unapplied.
    const changes = asked.map(([field]) => readSetting(input, field));
    // An empty notice counts as well, since clearing it is also a leader's matter. A name alone
    // does not.
    const isForLeaders = hasNotice || asked.length > 0;
    if (name && !mayRename(group, call.me.uid)) throw notAllowed();
    if (isForLeaders && !leads(group, call.me.uid)) throw notAllowed();

    let told: Message | undefined;
    if (name) {
      group.name = name;
      told = say(call, group, 'updateName', [], name);
    }
    if (hasNotice) {
      group.announce = text(input.announce);
      // Replaces the message of a rename in the same request, so the answer carries the notice's
      // id.
      told = say(call, group, 'updateAnnounce', [], group.announce);
      showNotice(call, group);
    }
    // All settings are in place before the first line goes out, because the lines read their
    // values from the group.
    Object.assign(group.settings, ...changes);
    for (const [, { setting, tip }] of asked) {
      if (tip) say(call, group, tip, [], group.settings[setting]);
    }
    // Once for the whole request, however many parts of it changed.
    revised(call, group);
    return { datas: { group_id: group.id, tips_srv_msg_id: told?.id ?? '' } };
  },
};
