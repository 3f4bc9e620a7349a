import './card.css';
import { Loading, Mask } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import { holdEsc } from 'component-kit/esc';
import { keepTabInside, useFocusInside } from 'component-kit/focus';
import { useStable } from 'component-kit/use-stable';
import { when } from 'mobx';
import { type ReactNode, useEffect, useRef } from 'react';
import { useRenewed } from '../../shared/answers/renewal';
import { getText } from '../../shared/lang';
import { ToolButton } from '../../shared/widgets/tool-button';
import { store } from '../store';
import { PersonalBody } from './body';
import { PersonalFoot } from './foot';
import { nameOf, PersonalHead } from './head';
import { MoreButton } from './menu';
import { usePerson } from './use-person';

export interface PersonalProps {
  uid?: string;
  /** Part of a page instead of a layer above it. */
  inline?: boolean;
  /** Another value loads the person again. */
  turn?: number;
  /** Opens the request to somebody who is no contact yet. */
  isAdd?: boolean;
  /** What shows the card, and takes it off the page. */
  root?: { remove(): void };
}

/** Closes the card by Esc, if it was opened last, and when the user logs out. */
function useClosing(onClose: () => void, inline: boolean): void {
  useEffect(() => {
    const stop = when(() => !store.state.loginInfo.loginInfo.get('uid'), onClose);
    const release = inline ? undefined : holdEsc(onClose, 'Personal');
    return () => {
      stop();
      release?.();
    };
  }, [onClose, inline]);
}

function CloseButton({ onClose }: { onClose(): void }) {
  const close = getText('button.close', '关闭');
  return <ToolButton icon="close" title={close} onClick={onClose} />;
}

function Layer({ onClose, children }: { onClose(): void; children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: what lies below must not take a press here for one beside it
    <div className="personal-layer" onMouseDown={(event) => event.stopPropagation()}>
      <Mask visible onClick={onClose} />
      {children}
    </div>
  );
}

function Card({ uid = '', inline = false, turn, isAdd = false, root }: PersonalProps) {
  const { person, getUserInfo, onUpdateUserInfo } = usePerson(uid, turn);
  const onClose = useStable(() => root?.remove());
  useClosing(onClose, inline);
  useRenewed('aliases');
  useRenewed('follows');
  const box = useRef<HTMLElement>(null);
  useFocusInside(box, !inline);

  const content = (
    <section
      ref={box}
      className={classNames('panel-personal', inline && 'inline')}
      aria-label={person && nameOf(person)}
      {...(!inline && {
        role: 'dialog',
        'aria-modal': true,
        tabIndex: -1,
        onKeyDown: keepTabInside,
      })}
    >
      {person ? (
        <>
          <PersonalHead person={person} onUpdateAvatar={getUserInfo} />
          <PersonalBody
            person={person}
            isAdd={isAdd}
            onClose={onClose}
            onUpdateUserInfo={onUpdateUserInfo}
            onRetry={getUserInfo}
          />
          <PersonalFoot person={person} onClose={onClose} />
          <div className="personal-tools">
            <MoreButton person={person} onClose={onClose} />
            {!inline && <CloseButton onClose={onClose} />}
          </div>
        </>
      ) : (
        <Loading />
      )}
    </section>
  );
  return inline ? content : <Layer onClose={onClose}>{content}</Layer>;
}

/** Who somebody is, and what one can do with him. */
export const Personal = (props: PersonalProps) => <Card key={props.uid} {...props} />;
