/*
 * Draws the left half: a search and below it the sections, with the two kinds of organisation
 * first. The entries come from collapseList in the store, while which section is open is kept
 * locally as an id. A click does two things: it opens or closes the section, and it sets the
 * detail for the right half. Until an organisation's entry arrives, its place is held by a
 * placeholder or a line that offers a retry.
 */
import './nav.css';
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { type ComponentType, useState } from 'react';
import main from '../../main';
import { choosePlace } from '../../shared/answers/here';
import { packConfig } from '../../shared/app-config';
import { getText } from '../../shared/lang';
import { bracketed } from '../../shared/lang/punctuation';
import { mainState } from '../../shared/page';
import { table } from '../../shared/values/read';
import { useAsideWidth } from '../../shared/widgets/aside-width';
import { RetryLink } from '../../shared/widgets/retry-link';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import { ExternalContactList } from '../lists/external';
import { FollowList } from '../lists/follows';
import { MyGroupList } from '../lists/groups';
import type { ListProps } from '../lists/loaded-tree';
import { MyDeptList } from '../lists/my-depts';
import { OrgTree } from '../lists/organisation';
import { PartnerOrgList } from '../lists/partners';
import { clearMarks } from '../marks';
import { store } from '../store';
import type { NavEntry } from '../store/states';
import { type OrgState, useOrganisations } from './organisations';

/**
 * Keyed by the entry's id. An entry without a list here still gets its title, over an empty body.
 */
const LISTS = table<ComponentType<ListProps>>({
  company: OrgTree,
  collapse: PartnerOrgList,
  follow: FollowList,
  other: ExternalContactList,
  MyDept: MyDeptList,
  group: MyGroupList,
});

const isOrg = (id: string): boolean => id === 'company' || id === 'collapse';

/**
 * Undefined means that no number is drawn. A group entry never has one, and organisations only if
 * the configuration allows it.
 */
function countOf({ id, number }: NavEntry): number | undefined {
  if (id === 'group' || (isOrg(id) && !packConfig.main.showCompanyNumbers)) return undefined;
  // For follows the entry's number only tells that the list has been loaded; the figure is taken
  // live. With 3 stored and 5 followed now, 5 is shown.
  return id === 'follow' && number !== undefined ? mainState()?.msgTrain.followUsers.size : number;
}

function choose({ id, type, groupType, title: name }: NavEntry): void {
  choosePlace();
  // The null keeps a count out of the right half, where only a real number makes a row.
  store.action.contacts.setDetail({ id, type, groupType, data: { name, number: null } });
  // Both marks are cleared whichever entry was clicked, along with the one on the tab.
  clearMarks('other', 'collapse');
}

interface PanelProps {
  entry: NavEntry;
  isOpen: boolean;
  onClick(): void;
}

const Panel = observer(function Panel({ entry, isOpen, onClick }: PanelProps) {
  // An organisation's title is its name already; other titles are keys of texts, and serve as the
  // fallback too.
  const title = isOrg(entry.id) ? entry.title : getText(entry.title, entry.title);
  const count = countOf(entry);
  // The list is mounted even while its section is closed. It gets isOpen and decides itself what
  // to load and draw.
  const List = LISTS[entry.id];
  return (
    <section className={classNames('collapse-item', isOpen && 'collapse-item-active')}>
      <button
        type="button"
        className="collapse-title"
        title={title}
        aria-expanded={isOpen}
        onClick={onClick}
      >
        <SvgIcon type="icontongxunludakai" />
        <span className="one-line">{title}</span>
        {count !== undefined && <small>{bracketed(count)}</small>}
      </button>
      <div className="collapse-body">
        {List && (
          <List
            title={title}
            isOpen={isOpen}
            targetId={store.state.contacts.contactsDetail._id || undefined}
          />
        )}
      </div>
    </section>
  );
});

/** Keeps the place of an organisation's title until its name is known. */
function OrgPlace({ state, onRetry }: { state: OrgState; onRetry(): void }) {
  // Any state but 'failed' is treated as still waiting.
  if (state !== 'failed') {
    return (
      <p className="collapse-title" aria-busy>
        <i />
      </p>
    );
  }
  const told = getText('contactsLeft.orgFailed', '组织架构加载失败');
  return (
    <p className="collapse-title" role="alert">
      <span className="one-line" title={told}>
        {told}
      </span>
      <RetryLink onClick={onRetry} />
    </p>
  );
}

/** The left half: the search, and all lists below it, of which one is open. */
export const ContactsLeftNav = observer(function ContactsLeftNav() {
  // One id for all sections, so opening one closes the other; undefined means that all are closed.
  const [current, setCurrent] = useState<string>();
  const orgs = useOrganisations();
  const width = useAsideWidth();
  const { collapseList } = store.state.contacts;
  const draw = (entry: NavEntry) =>
    entry.visible && (
      <Panel
        key={entry.id}
        entry={entry}
        isOpen={entry.id === current}
        onClick={() => {
          // A second click on 'follow' turns current from 'follow' to undefined. The detail is set
          // in both cases, so closing a section also brings its summary to the right half.
          setCurrent(entry.id === current ? undefined : entry.id);
          choose(entry);
        }}
      />
    );
  return (
    <aside className="side-column" {...width}>
      <header>
        <main.Search />
      </header>
      <div className="contacts-collapse">
        {orgs.map(({ id, state, retry }) => {
          const entry = collapseList.find((one) => one.id === id);
          // An entry in the store wins over the state of the request, so a title once known isn't
          // replaced by a failure. An entry that isn't visible draws nothing.
          if (entry) return draw(entry);
          // With 'none' there is nothing to wait for, so no place is kept.
          return state !== 'none' && <OrgPlace key={id} state={state} onRetry={retry} />;
        })}
        {collapseList.filter(({ id }) => !isOrg(id)).map(draw)}
      </div>
    </aside>
  );
});
