/*
 * Draws one organisation of the search result, with its name, a button that leads to all its
 * people or back, and a row for each hit. Everything shown comes from the corp passed in and from
 * the contact store; nothing is requested here directly. A press on the button changes the store's
 * cid, and a press on a person's add button only sends an event over the page's bus.
 */
import { Button } from 'component-kit';
import { observer } from 'mobx-react';
import { getText } from '../../shared/lang';
import {
  encodeHTML,
  getHighKws,
  highlightMsgHtmlKeyword,
  innerHtml,
} from '../../shared/messages/html';
import { bus } from '../../shared/page';
import { main } from '../../shared/page/event-names';
import { type Rec, text } from '../../shared/values/read';
import { UserAvatar } from '../../shared/widgets/user-avatar';
import { store } from '../store';
import { FEW } from '../store/contacts/actions';
import type { CorpHits } from '../store/contacts/state';

const YES = '1';

/** The link from an organisation's first hits to all of them, and back. */
const Way = observer(function Way({ corp }: { corp: CorpHits }) {
  const { setCid } = store.action.contact;
  // While an organisation is chosen the button leads back, whatever its total is.
  if (store.state.contact.cid) {
    return (
      <button type="button" onClick={() => setCid('')}>
        {getText('addContact.back', '返回')}
      </button>
    );
  }
  // A total equal to FEW gives no link; one person more brings it.
  if (corp.total <= FEW) return null;
  return (
    <button type="button" onClick={() => setCid(corp.cid)}>
      {getText('addContact.more', '查看更多')}
    </button>
  );
});

function Offer({ hit }: { hit: Rec }) {
  // This comes before the check for contacts, so somebody of the same company gets neither a
  // button nor the label, even if both flags are set.
  if (text(hit.is_one_company) === YES) return null;
  if (text(hit.is_external_user) === YES) {
    return <span className="is-friend">{getText('addContact.isAdded', '已添加')}</span>;
  }
  // Adds nobody yet: it opens the person's card with isAdd set. Without a bus the press does
  // nothing.
  const open = () => bus()?.emit(main.personalInfo, { uid: text(hit.uid), isAdd: true });
  return (
    <Button size="small" className="add-btn" onClick={open}>
      {getText('addContact.add', '添加')}
    </Button>
  );
}

const Hit = observer(function Hit({ hit }: { hit: Rec }) {
  const name = text(hit.name) || '-';
  const words = getHighKws(hit, store.state.contact.keyword.trim());
  // The order matters: escaping after the marking would escape the marks too, and they would show
  // up as characters in the name.
  const html = highlightMsgHtmlKeyword(encodeHTML(name), words);
  return (
    <li>
      <UserAvatar uid={text(hit.uid)} name={name} avatar={text(hit.avatar)} />
      <span
        className="one-line"
        title={name}
        // biome-ignore lint/security/noDangerouslySetInnerHtml: escaped before its keywords are marked
        dangerouslySetInnerHTML={innerHtml(html)}
      />
      <Offer hit={hit} />
    </li>
  );
});

/** An organisation with its people. */
export function Corp({ corp }: { corp: CorpHits }) {
  return (
    <section>
      <h4>
        <span className="one-line">{corp.name || '-'}</span>
        <Way corp={corp} />
      </h4>
      {corp.hits.length > 0 ? (
        <ul>
          {corp.hits.map((hit, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: pages may repeat somebody when the directory changes between them
            <Hit key={index} hit={hit} />
          ))}
        </ul>
      ) : (
        <p>{getText('addContact.noPeople', '没有符合条件的人员信息')}</p>
      )}
    </section>
  );
}
