/*
 * Handles a button pressed on a card. The stored message is rewritten as an answered card with the
 * values, the button and the time, the change is announced, and the request behind the card is
 * closed for the badge. Buttons still present in the stored body are the mark of an open card, so
 * no other state is kept for it. The open endpoint only supplies choices for a field.
 */
import { enter } from '../access';
import type { Call, Endpoints, OpenEndpoints } from '../handler';
import { json } from '../wire/answer';
import { type Fields, nested, records, text } from '../wire/fields';
import { HANDLED } from '../world/apps';
import { APP, findMessage, GROUP, type Message, SINGLE } from '../world/messages';
import { answerRequest } from './approvals';
import { tellOfChange } from './message-changes';

/**
 * Another kind becomes an empty text, which is handed to `enter` as it is.
 */
const KINDS: Record<string, string> = { single: SINGLE, group: GROUP, app: APP };

/** Where the fields of a card keep what the user gave, by their kind. */
const VALUES = [
  'text',
  'combox',
  'radio',
  'checkbox',
  'datepicker',
  'filepicker',
  'userpicker',
  'complexpicker',
  'datapicker',
];

const MESSAGES = { done: 0, refused: 1 };

/** The card's own fields with the values that were sent for them. */
function filledIn(fields: Fields[], sent: Fields[]): Fields[] {
  // Sent fields are matched by position, not by name: the third one sent fills the third of the
  // card. Fields without input are passed over but still take up a place, so clients must send the
  // list in full order.
  return fields.map((field, at) => {
    if (!field.input) return field;
    // Only keys that hold values are taken over; whatever else was sent for the input is dropped,
    // and the card's own settings remain.
    const values = Object.entries(nested(sent[at]?.input)).filter(([key]) => VALUES.includes(key));
    return { ...field, input: { ...nested(field.input), ...Object.fromEntries(values) } };
  });
}

/** A card without buttons is no form any more: clients show it as it was answered. */
function answered(message: Message, pressed: string, sent: Fields, call: Call): string {
  const content = nested(message.body);
  const [item] = records(content.dt);
  // Taking out `action` is what makes a second press fail the check in the endpoint.
  const { action: _buttons, ...card } = nested(item?.attachment);
  const attachment = {
    ...card,
    fields: filledIn(records(card.fields), records(sent.fields)),
    footer: [
      ...records(card.footer),
      { text: '结果', rtext: `${call.me.name} · ${pressed}` },
      { text: '处理时间', ts: String(call.world.now()) },
    ],
  };
  // A status is set only where the message already has a `ba`; other messages gain none.
  const ba = content.ba ? { ba: { ...nested(content.ba), app_msg_status: HANDLED } } : {};
  return JSON.stringify({ ...content, ...ba, dt: [{ attachment }] });
}

/** What a card asks for, as the page of the approvals lists it. */
function requestOf({ head, fields }: Fields): string {
  const applicant = records(fields).find(({ name }) => name === '申请人');
  // Must equal a name in `REQUESTS` to the letter, separator included, or `answerRequest` does
  // nothing.
  return `${text(applicant?.text)} · ${text(nested(head).text)}`;
}

export const endpoints: Endpoints = {
  'v1/message/action': (input, call) => {
    const sent = nested(input.message);
    const { type, targeted } = nested(sent.conversation);
    const conversation = enter(call, KINDS[text(type)] ?? '', text(targeted));
    const message = findMessage(conversation, text(sent.msgid));
    const [item] = records(nested(message?.body).dt);
    const { action } = nested(item?.attachment);
    // A missing message and an answered card get the same ordinary reply, with the code for
    // refused.
    if (!message || !Array.isArray(action)) {
      return { datas: { result_msg: '该消息已处理', result_type: MESSAGES.refused } };
    }
    const [button] = records(sent.action);
    const pressed = text(button?.text) || text(button?.name);
    message.body = answered(message, pressed, sent, call);
    message.changed = call.world.now();
    tellOfChange(call, conversation, message, undefined);
    // `item` was parsed before the body was replaced, so this reads the card as it was asked.
    answerRequest(call, requestOf(nested(item?.attachment)));
    return { datas: { result_msg: `已提交：${pressed}`, result_type: MESSAGES.done } };
  },
};

const PROJECTS = [
  { text: '桌面端升级', desc: 'MY-2027-003' },
  { text: '移动端改版', desc: 'MY-2027-007' },
  { text: 'Partner portal', desc: 'MY-2027-011' },
  { text: '客服工作台', desc: 'MY-2026-042' },
];

export const openEndpoints: OpenEndpoints = {
  /** What a card's list of projects offers. */
  'workbench/projects': () => json(PROJECTS),
};
