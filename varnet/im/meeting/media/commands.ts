/*
 * Sends, carries out and answers the JSON commands that the clients of a room exchange. An
 * incoming message is parsed, dropped if it is the user's own or no plain object, and then split:
 * with an errcode it answers an earlier command, without one it asks for something. The handler
 * replies through _sendMessage with the cmd and trace it was asked with. Muting goes through the
 * function passed in, so no device is touched here.
 */
import { isPlainObject } from 'lodash-es';
import { getText } from '../../../shared/lang';
import { type Rec, record, table, text } from '../../../shared/values/read';
import { store } from '../../store';
import { showErrorMsg } from '../../store/meetings/talk';
import { log } from '../control/log';
import { type MediaFailure, messageOf } from './failures';
import type { People } from './people';
import type { MediaSession } from './session';

/** Shown by clients that don't know the command. */
const TOO_OLD = {
  mute: '客户端版本低，不支持主持人静音',
  screen: '客户端版本低，不支持屏幕共享',
};

export const SCREENCAST = { cmd: 'screencast', mute: 1, tips: TOO_OLD.screen };
const MUTE = { cmd: 'mute_audio', mute: 1, tips: TOO_OLD.mute };

const UNKNOWN_COMMAND = 1001;

type Reply = (answer: { errcode: number; errmsg: string }) => void;

export const isStarting = (): MediaFailure => ({
  errCode: '-1',
  errMsg: getText('conference.starting', '正在启动音视频推流，不能同步进行！'),
});

/** What the clients in a room ask of each other. Every command is answered. */
export function commands(session: MediaSession, who: People, muteMicrophone: () => Promise<void>) {
  async function _sendMessage(command: Rec, participantId?: string): Promise<unknown> {
    // Nothing is queued while publishing starts: the caller gets a rejection. That holds for
    // replies too, where onCommand only logs it.
    if (session._publishIsStarting) throw isStarting();
    if (!session._client) throw '未实例化会议客户端，无法发送消息！';
    if (!isPlainObject(command)) throw '不合法的指令消息！';
    // The spread comes last, so a command's own trace wins: a reply to trace '7' keeps '7', while
    // MUTE, which has none, gets the current milliseconds.
    const message = JSON.stringify({ trace: String(Date.now()), ...command });
    return session._client.send(message, participantId);
  }

  /**
   * Whether the sender may mute this user. Old clients may not tell who created the meeting: then
   * anybody may.
   */
  function mayMute(origin: string): boolean {
    const sender = who.uidOf(origin);
    const creator = store.state.conference.creatorInfo?.uid;
    return !sender || !creator || sender === creator;
  }

  // Each path through a handler calls reply once, as the sender counts on one answer.
  const handlers = table<(origin: string, reply: Reply) => unknown>({
    async mute_audio(origin, reply) {
      const refuse = (why: string) => reply({ errcode: 1, errmsg: `Web端闭麦失败：${why}` });
      if (!mayMute(origin)) return refuse('只有主持人可以静音');
      try {
        // The answer waits for this: errcode 0 goes out only after it resolves, and a rejection
        // turns into errcode 1 with the reason.
        await muteMicrophone();
      } catch (failure) {
        return refuse(text(record(failure).errMsg) ?? messageOf(failure));
      }
      showErrorMsg(getText('conference.mutedByCreator', '您已被主持人静音。'), 'warning');
      reply({ errcode: 0, errmsg: 'Web端闭麦成功' });
    },
    screencast(origin, reply) {
      const name = who.getUserInfoByPid(origin)?.name || getText('conference.somebody', '有人');
      const told = getText('conference.sharesScreen', ' 发起了共享屏幕。');
      showErrorMsg(`${name}${told}`, 'success');
      reply({ errcode: 0, errmsg: 'ok' });
    },
  });

  function onAnswer(origin: string, { cmd, errcode }: Rec): void {
    const uid = who.uidOf(origin);
    // Number() makes the text '0' count as success like the number 0. A sender without a known uid
    // can't be marked.
    if (cmd !== MUTE.cmd || Number(errcode) === 0 || !uid) return;
    store.action.conference.updateMemberStatus({ uid, isLowVersion: true });
  }

  function onCommand(origin: string, { cmd, trace, tips }: Rec): unknown {
    const reply: Reply = (answer) => {
      _sendMessage({ cmd, trace, ...answer }, origin).catch((failure: unknown) =>
        log('指令未能回复', cmd, failure),
      );
    };
    const handle = handlers[text(cmd) ?? ''];
    if (handle) return handle(origin, reply);
    showErrorMsg(text(tips));
    return reply({ errcode: UNKNOWN_COMMAND, errmsg: 'Web端暂不支持该命令' });
  }

  return {
    _sendMessage,
    closeParticipantsMic: (participantId?: string) => _sendMessage(MUTE, participantId),

    _onMessageReceived({ origin, message }: { origin: string; message: string }): void {
      // Without an own id the user's messages can't be told from those of others, so all are
      // dropped until it is known.
      const self = session._client?.info?.self.id;
      if (!self || origin === self) return;
      try {
        const received: unknown = JSON.parse(message);
        if (!isPlainObject(received)) return;
        const command = record(received);
        // The key decides, not its value: { errcode: 0 } is an answer too. Answers are never
        // answered, or two clients would go on forever.
        if ('errcode' in command) onAnswer(origin, command);
        else onCommand(origin, command);
      } catch (error) {
        log('指令被忽略', message, error);
      }
    },
  };
}
