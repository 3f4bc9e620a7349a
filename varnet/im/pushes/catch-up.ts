import { outcomeOf } from 'relvo';
import { frames } from '../../shared/answers/frames';
import { fromHere } from '../../shared/answers/here';
import { Latest, type StillCounts } from '../../shared/answers/latest';
import { wait } from '../../shared/answers/wait';
import { loginText, mainIo } from '../../shared/page';
import { openByItself, prepareSession } from '../opener';
import { store } from '../store';
import { withTold } from '../store/messages/told-changes';
import { arrive } from './arrivals';
import { Road } from './road';

/** A message that the server announces. */
interface Announced {
  sessionId: string;
  /** The conversation's type. */
  type: string;
  id: string;
  /** Opens the conversation if it is new here. */
  opens?: boolean;
}

/** The client gives up after this many pulls in a row that lack the announced message. */
const MOST_MISSES = 3;
const FIRST_PAUSE_MS = 500;
const LONGEST_PAUSE_MS = 30_000;

const pauseAfter = (tries: number) => wait(Math.min(LONGEST_PAUSE_MS, FIRST_PAUSE_MS * 2 ** tries));

const isListed = (id: string): boolean => {
  const { sessionInfo, sessionList } = store.state.session;
  return sessionInfo.has(id) && sessionList.some((entry) => entry.id === id);
};

/**
 * Fetches what the server announces: one pull at a time for each conversation, until all of it is here.
 * A pull that fails is made again as soon as the user is logged on.
 */
export function catchUp() {
  const users = new Latest(() => loginText('uid'));
  const roads = new Map<string, Road>();
  const running = new Set<Road>();

  /**
   * Pulls once, and first asks for the conversation if the list lacks it. Answers how the pull
   * went, or undefined if the user has logged out meanwhile.
   */
  async function go(road: Road, mayOpen: StillCounts) {
    const { sessionId, type } = road;
    if (!isListed(sessionId)) {
      const isRemoved = () => store.action.session.wentAfter(sessionId, road.heardAt);
      const found = await prepareSession({ sessionId, type }, () => !isRemoved());
      const outcome = found ? outcomeOf({ ...found }) : 'refused';
      if (outcome !== 'done') return outcome;
      if (isRemoved() && !isListed(sessionId)) {
        road.forget();
        return outcome;
      }
      if (mayOpen()) openByItself({ sessionId, type });
    } else if (store.state.session.sessionInfo.get(sessionId)?.isLocalSes) {
      // The server has it since this message, with the settings from before its removal.
      await store.action.session.getOnlySession({ sessionId, type });
    }
    const { listening, fetchMessages } = store.action.message;
    const step = await listening(async (told) => {
      const pull = road.nextPull();
      const answer = await fetchMessages(pull);
      if (!answer) return undefined;
      const outcome = outcomeOf(answer);
      // Removed while the pull ran. Only the server knows whether somebody has written after that.
      if (outcome === 'done' && !isListed(sessionId)) {
        await store.action.session.getOnlySession({ sessionId, type });
      }
      // Changes are merged when the frame comes, not before: in a burst more of them are told until
      // then.
      const take = () => arrive(road.take(pull, withTold(answer, told)));
      const fillsFrame = sessionId === store.state.session.current;
      if (outcome === 'done') await frames.do(take, { fillsFrame });
      return outcome;
    });
    return step.answer;
  }

  async function run(road: Road, mayOpen: StillCounts): Promise<void> {
    const counts = users.join();
    let failures = 0;
    let misses = 0;
    if (road.isApart) {
      await store.action.message.getFirstPageMsgs({ id: road.sessionId, type: road.type });
    }
    while (!road.isDone && counts()) {
      const { cursor } = road;
      const outcome = await go(road, mayOpen);
      if (!counts()) return;
      if (outcome === 'refused') {
        console.error('错误的消息推送，无法找到或创建一个对应的会话！', road.sessionId);
        return road.forget();
      }
      if (outcome === 'done') {
        failures = 0;
        misses = road.isDone || road.cursor !== cursor ? 0 : misses + 1;
        if (misses > MOST_MISSES) {
          console.error('错误的消息数据: 返回消息列表为空！', road.sessionId);
          return road.forget();
        }
        if (misses > 0) await pauseAfter(misses);
      } else {
        // Pauses only when the server itself has failed the pull. After a broken link, the login is
        // waited for instead.
        const isLinked = mainIo()?.login.isLoggedOn === true;
        if (isLinked) await pauseAfter(failures);
        failures = isLinked ? failures + 1 : 0;
        await mainIo()?.login.whenLoggedOn();
      }
    }
  }

  return {
    async announce({ sessionId, type, id, opens = false }: Announced): Promise<void> {
      const road = roads.get(sessionId) ?? new Road(sessionId, type);
      roads.set(sessionId, road);
      road.announce(id);
      if (running.has(road)) return;
      running.add(road);
      const isStillHere = fromHere();
      // A message that throws mustn't leave the road marked as running: nothing after it would be
      // fetched.
      await run(road, () => opens && isStillHere()).finally(() => running.delete(road));
    },

    stop(): void {
      users.stop();
      roads.clear();
    },
  };
}
