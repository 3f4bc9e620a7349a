/*
 * Sends the meeting requests through io().conference, as actions that share one state and one
 * member list. The token and room info calls turn a rejection into a failed answer and boil the
 * result down to errCode, errMsg and their data; the others pass the raw answer, or the rejection,
 * on to the caller. Invitations take their room from the shared state, and so do status reports
 * that name none.
 */
import { pickBy } from 'lodash-es';
import { action } from 'mobx';
import { codeOf, isResSuccess, reasonOf } from '../../../shared/answers/answer';
import { io } from '../../../shared/page';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { readParticipants } from './participants';
import type { ConferenceState, MeetingPerson, Participant } from './state';
import { getCurrUid } from './talk';

/**
 * Takes the place of the answer when a request rejects. The code lies under `res`, so resultOf
 * reads it like an answer that came, and the caller gets errCode "-100" instead of an exception.
 */
const failed = (errMsg: string) => () => ({ res: { err_code: '-100', err_msg: errMsg } });

const resultOf = (answer: unknown) => ({
  errCode: String(codeOf(answer)),
  errMsg: reasonOf(answer),
});

export interface StatusReport {
  /** The present room unless told otherwise. */
  roomId?: string | null;
  /**
   * These are strings for a reason: pickBy drops what is falsy, so "0" is sent while "" or
   * undefined is left out.
   */
  status?: string;
  streamId?: string;
  mic?: string;
  camera?: string;
}

/** What the client asks the server about meetings. */
export function meetingRequests(
  state: ConferenceState,
  members: { expect(uids: readonly string[]): void; merge(users: readonly Participant[]): void },
) {
  return {
    getToken: action(
      '获取会议房间token',
      async ({ roomId, user = getCurrUid() }: { roomId: string; user?: string }) => {
        const answer: Rec = await io()
          .conference.GoGetToken({
            room_id: roomId,
            user,
            role: 'presenter',
            turnserver_support: 1,
          })
          .catch(failed('获取会议房间token失败'));
        const { token, ice_servers } = record(answer.datas);
        // The media client's library reads the servers' addresses itself.
        const iceServers = list(ice_servers) as RTCIceServer[];
        return { ...resultOf(answer), token: text(token), iceServers };
      },
    ),

    getRoomInfo: action('获取会议房间信息', async ({ roomId }: { roomId: string }) => {
      const answer: Rec = await io()
        .conference.GoGetRoomInfo({ room_id: roomId })
        .catch(failed('获取会议房间信息失败！'));
      return { ...resultOf(answer), datas: answer.datas };
    }),

    /** Tells the server the user's new state in the meeting; empty fields stay as they are. */
    updateStatus: action(
      '会议状态变更',
      ({ roomId = state.roomId, status, streamId, mic, camera }: StatusReport): Promise<Rec> =>
        io().conference.GoSetStatus(
          pickBy({ room_id: roomId ?? '', status, stream_id: streamId, mic, camera }),
        ),
    ),

    getMyConferenceList: action(
      '获取我的参会列表，每次登录的时候使用',
      (): Promise<Rec> => io().conference.GoGetMyList(),
    ),

    createConference: action(
      '创建会议',
      ({
        groupId = '0',
        users = [],
        media = '1',
      }: {
        groupId?: string;
        users?: readonly MeetingPerson[];
        media?: string;
      }): Promise<Rec> => {
        // The caller may pass a list that includes the user, who isn't invited to the own meeting.
        const others = users.map(({ uid }) => uid).filter((uid) => uid !== getCurrUid());
        return io().conference.GoCreate({ media, group_id: groupId, users: others, force: '0' });
      },
    ),

    addMemberList: action('邀请成员', async (uids: readonly string[]): Promise<Rec> => {
      // Held from before the wait, since the user may leave or change the meeting meanwhile;
      // people invited to the old room mustn't turn up in the new one. With no room, "" is sent
      // and null !== "" keeps the answer from being merged.
      const room_id = state.roomId ?? '';
      members.expect(uids);
      const answer: Rec = await io().conference.GoInvite({ room_id, users: uids });
      if (isResSuccess(answer) && state.roomId === room_id) {
        members.merge(readParticipants(record(answer.datas).users));
      }
      return answer;
    }),
  };
}
