import { when } from 'mobx';
import { useCallback, useEffect, useState } from 'react';
import { isLost } from '../../shared/answers/answer';
import { useLatest } from '../../shared/answers/latest';
import { useReconnect } from '../../shared/answers/use-reconnect';
import { imAction, imState } from '../../shared/page';
import { store } from '../store';
import { type Person, personOf, withValues } from './person';

/** The conversation list may still have the name and the picture of long ago. */
function refreshSession({ uid, userInfo }: Person): void {
  const session = imState()?.session.sessionInfo.get(uid);
  const { name, avatar, avatarUrl } = userInfo;
  if (!session || !userInfo.uid) return;
  if (session.title === name && session.avatar === avatar) return;
  imAction()?.session.mergeSesInfo(uid, {
    title: name || session.title,
    avatar: avatar || session.avatar,
    avatarUrl: avatarUrl || session.avatarUrl,
  });
}

/** In this scene the answer contains the departments, which tell the person's organisation. */
const WITH_DEPARTMENTS = 'single_ses';

/** Whether it is known how somebody stands to the user. */
const isWhole = ({ oneCompany, externalUser }: Person['userInfo'] = {}): boolean =>
  oneCompany !== undefined && externalUser !== undefined;

async function load(uid: string): Promise<Person> {
  if (!uid) return personOf('', {}, undefined);
  const [user, profile] = await Promise.all([
    store.action.userInfo.getUserInfo([uid], undefined, WITH_DEPARTMENTS),
    store.action.mainInfo.getCustomUserInfo(uid),
  ]);
  const person = personOf(uid, user.formatData ?? {}, profile);
  return isLost(user) ? { ...person, isFailed: true } : person;
}

/** Loads a person; undefined until the first answer. If a reload fails, what is shown stays. */
export function usePerson(uid: string, turn?: number) {
  const [person, setPerson] = useState<Person>();
  const latest = useLatest();
  const getUserInfo = useCallback(
    () =>
      latest.use(load(uid), (found) => {
        setPerson((shown) => (found.isFailed && shown && !shown.isFailed ? shown : found));
        refreshSession(found);
      }),
    [uid, latest],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: another turn asks again
  useEffect(() => void getUserInfo(), [getUserInfo, turn]);
  useReconnect(getUserInfo, person?.isFailed === true);
  const isPartial = person?.userInfo.uid !== undefined && !isWhole(person.userInfo);
  useEffect(() => {
    if (!isPartial) return;
    return when(
      () => isWhole(store.state.userInfo.userInfo.get(uid)),
      () => void getUserInfo(),
    );
  }, [isPartial, uid, getUserInfo]);
  const onUpdateUserInfo = useCallback((values: Readonly<Record<string, string>>): void => {
    setPerson((shown) => shown && withValues(shown, values));
  }, []);
  return { person, getUserInfo, onUpdateUserInfo };
}
