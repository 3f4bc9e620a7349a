/*
 * Draws the card of a person, and a click on it sends his uid over the page's bus. NameCardMessage
 * chooses between a short label and the full card, which Person fills from the message and from
 * what the page's state holds about the user.
 */
import './cards.css';
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { getText } from '../../../shared/lang';
import { beginningOf, kinds } from '../../../shared/messages';
import { bus, mainState } from '../../../shared/page';
import { main } from '../../../shared/page/event-names';
import { nameOf } from '../../../shared/records';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { UserAvatar } from '../../../shared/widgets/user-avatar';
import type { BubbleProps } from '../item';
import { Bubble } from './bubble';
import { CardButton } from './card-button';

const Person = observer(function Person({ msg }: BubbleProps['data']) {
  const { uid, name: written, mid, company_name } = kinds.nameCard.read(msg);
  const [name, company] = [nameOf(uid, written), beginningOf(company_name)];
  const people = mainState()?.userInfo;
  // The picture stored under the card's mid goes before the one in the user's record. If neither
  // is there, url stays undefined and UserAvatar has just the uid, name and mid to go by.
  const url = people?.avatarInfo.get(mid ?? '')?.url ?? people?.userInfo.get(uid ?? '')?.avatarUrl;
  return (
    <>
      <div className="card-line">
        <UserAvatar uid={uid} name={name} url={url} avatar={mid} type="1" />
        <div>
          <div className="one-line" title={name}>
            {name}
          </div>
          <small className="one-line" title={company}>
            {company}
          </small>
        </div>
      </div>
      <small className="card-foot">
        <SvgIcon type="mingpian" />
        {getText('messagePageBody.card', '名片')}
      </small>
    </>
  );
});

/** Somebody whom the sender recommends. */
export function NameCardMessage(props: BubbleProps) {
  const { data, isCollection, isPin } = props;
  const { uid } = kinds.nameCard.read(data.msg);
  // A pin outweighs the other two: a pinned message in a collection still gets the full card.
  const isBrief = !isPin && (data.isCombine || isCollection);
  // It is handed to the button only if the card has a uid, so the event isn't sent without one.
  const open = () => bus()?.emit(main.personalInfo, { uid });
  return (
    <Bubble
      message={props}
      look="card"
      className={classNames(isBrief && 'no-render-card')}
      box={{ className: classNames('msg-card msg-person'), 'data-uid': uid }}
    >
      <CardButton onClick={uid ? open : undefined}>
        {isBrief ? `[${getText('messagePageBody.card', '名片')}]` : <Person {...data} />}
      </CardButton>
    </Bubble>
  );
}
