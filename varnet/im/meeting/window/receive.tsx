/*
 * Shows an incoming call and turns the user's reaction into one promise. `ConferenceReceive`
 * mounts the popup in a layer of its own and hands it `end`, which also listens for the two events
 * that close a call from outside. Whichever comes first removes the layer and settles the promise
 * with 'answer', 'refuse' or 'close'. The popup itself reads the meeting from the store, so names
 * and members can change while it is open.
 */
import './receive.css';
import { Button, ShowDom } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { useEffect, useState } from 'react';
import { getText } from '../../../shared/lang';
import { bus } from '../../../shared/page';
import { main } from '../../../shared/page/event-names';
import { nameOf } from '../../../shared/records';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { useWheel } from '../../../shared/widgets/use-wheel';
import { UserAvatar } from '../../../shared/widgets/user-avatar';
import { store } from '../../store';
import type { MeetingPerson, Participant } from '../../store/meetings';
import { inviterModalCloseEvent, logoutEvent } from '../../store/meetings/events';
import { getCurrUid } from '../../store/meetings/talk';
import { type Invitation, invitationIn } from '../control/invited';
import type { InvitationAnswer } from '../control/screens';
import { keepCallButtons, onCallKey } from './call-buttons';

/** The popup shakes for this long: by then the user has seen it, or isn't there. */
const SHAKE_MS = 10_000;

/**
 * Stands in when `nameOf` returns nothing for a member.
 */
const NO_NAME = '[Err]';

interface FaceProps {
  person: MeetingPerson & Pick<Participant, 'avatar'>;
  name: string;
}

/** Somebody's picture, which opens his card. */
function Face({ person, name }: FaceProps) {
  const { uid, avatar_url, avatar } = person;
  return (
    <button
      type="button"
      title={name}
      onClick={() => bus()?.emit(main.personalInfo, { uid, name: person.name })}
    >
      <UserAvatar type="1" uid={uid} name={name} url={avatar_url} avatar={avatar} />
    </button>
  );
}

/**
 * The inviter may be unknown: then the picture is left out, while name and hint are still shown.
 * Since the popup leaves the focus alone, the alert role is what makes a screen reader announce
 * the call.
 */
function Inviter({ inviter, name, hint }: Invitation) {
  return (
    <div className="receive-inviter">
      {inviter && <Face person={inviter} name={name} />}
      <div role="alert">
        <b className="one-line" title={name}>
          {name}
        </b>
        <p>{hint}</p>
      </div>
    </div>
  );
}

function Members({ members }: { members: readonly Participant[] }) {
  const strip = useWheel<HTMLUListElement>();
  return (
    <div className="receive-members">
      <h4>
        {getText('conference.inviterTitle', '会议成员')} ({members.length})
      </h4>
      <ul ref={strip}>
        {members.map((member) => (
          <li key={member.uid}>
            <Face person={member} name={nameOf(member.uid, member.name) || NO_NAME} />
          </li>
        ))}
      </ul>
    </div>
  );
}

/**
 * The popup of an incoming call. It doesn't take the focus: a user who is typing would answer it by
 * accident.
 */
const InvitationPopup = observer(function InvitationPopup(props: {
  onAnswer(answer: InvitationAnswer): void;
}) {
  const { onAnswer } = props;
  const { conference } = store.state;
  const { users, groupId } = conference;
  const [shakeing, setShakeing] = useState(true);
  // The cleanup stops the timer when the call is answered earlier, so no state is set after the
  // popup is gone.
  useEffect(() => {
    const timer = setTimeout(() => setShakeing(false), SHAKE_MS);
    return () => clearTimeout(timer);
  }, []);
  // The user himself is left out of the members, and out of their count. `groupId` is a string,
  // hence the comparison with '0', which would be truthy by itself.
  const self = getCurrUid();
  const invitation = invitationIn(conference);
  return (
    <section
      className={classNames('conference-receive', shakeing && 'shakeing')}
      role="alertdialog"
      aria-label={invitation.title}
      onKeyDown={onCallKey}
    >
      <h3>{invitation.title}</h3>
      <Inviter {...invitation} />
      {groupId !== '0' && <Members members={users.filter(({ uid }) => uid !== self)} />}
      <div ref={keepCallButtons} className="receive-buttons" tabIndex={-1}>
        <Button className="refuse" onClick={() => onAnswer('refuse')}>
          <SvgIcon type="icn_refuse" />
          {getText('conference.btn.refuse', '拒绝')}
        </Button>
        <Button type="primary" onClick={() => onAnswer('answer')}>
          <SvgIcon type="icn_answer" />
          {getText('conference.btn.accept', '接听')}
        </Button>
      </div>
    </section>
  );
});

/**
 * `end` serves buttons and events alike, and an event may bring a payload of its own. Whatever
 * isn't one of the two answers becomes 'close'.
 */
const isAnswer = (value: unknown): value is InvitationAnswer =>
  value === 'answer' || value === 'refuse';

/** Asks the user whether he joins. The first answer counts, however often he presses. */
export function ConferenceReceive(): Promise<InvitationAnswer> {
  return new Promise((resolve) => {
    const layer = new ShowDom();
    // Both listeners are taken off before anything else, so a finished call doesn't react to a
    // later logout. A further call of `end` can't change the result, because a promise settles
    // once.
    const end = (answer?: unknown): void => {
      inviterModalCloseEvent.off(end);
      logoutEvent.off(end);
      layer.remove();
      resolve(isAnswer(answer) ? answer : 'close');
    };
    // The listeners are attached before the popup is rendered, within the call itself, so an event
    // right after `ConferenceReceive()` already ends it.
    inviterModalCloseEvent.on(end);
    logoutEvent.on(end);
    layer.init(<InvitationPopup onAnswer={end} />);
  });
}
