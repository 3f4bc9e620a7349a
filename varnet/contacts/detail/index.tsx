/*
 * Draws the right half of the contacts screen from one piece of shared state, contactsDetail in
 * the store. Lists, navigation and bus handlers set it; its type picks a panel from a table, and
 * the chosen panel gets the whole object. The id then decides smaller things inside a panel, such
 * as the icon or whether buttons appear. A press on a button goes out over the bus and isn't
 * handled here.
 */
import './detail.css';
import { Button, Icon, type IconProps } from 'component-kit';
import { observer } from 'mobx-react';
import { type ComponentType, useEffect } from 'react';
import picture from '../../../look/pictures/main_none.svg';
import main from '../../main';
import { packConfig } from '../../shared/app-config';
import { getText } from '../../shared/lang';
import { bus } from '../../shared/page';
import { contacts } from '../../shared/page/event-names';
import { table } from '../../shared/values/read';
import { useSeenLine } from '../line';
import { refreshGroup } from '../show-group';
import { store } from '../store';
import { DEPT, GROUP, SUMMARY, USER } from '../store/navigation';
import type { ContactsDetail, PageNav } from '../store/states';
import { DetailCard } from './card';
import { GroupDetail } from './group';

interface DetailProps {
  data: ContactsDetail;
}

/**
 * Keyed by the detail's id, not by its type. An id that isn't listed, such as 'other', gets the
 * 'group' icon in Picture.
 */
const ICONS = table<IconProps['type']>({
  company: 'company',
  collapse: 'company',
  dept: 'folder',
  MyDept: 'folder',
  follow: 'stars',
});

const Picture = ({ id }: { id: string }) => (
  <div className="ulogo-wrap square detail-picture">
    <Icon type={ICONS[id] ?? 'group'} />
  </div>
);

/** Departments and organisations have names of their own; the others are named by a text. */
const nameOf = ({ id, data: { name = '' } }: ContactsDetail): string =>
  id === 'dept' ? name : getText(name, name);

function DeptDetail({ data }: DetailProps) {
  const { number } = data.data;
  // A detail set by a click on a list's title carries number: null, so the type check keeps "null"
  // from being printed as a count.
  const isCounted = packConfig.main.showDepartmentNumbers && typeof number === 'number';
  const label = getText('contactsGroup.group.member', '成员数');
  return (
    <DetailCard
      picture={<Picture id={data.id} />}
      name={nameOf(data)}
      rows={isCounted && data.id === 'dept' ? [[label, String(number)]] : []}
    />
  );
}

/**
 * The turn changes when the contacts are in front after a new line, which lets the card notice
 * that its content may be old.
 */
const UserDetail = observer(function UserDetail({ data: { _id } }: DetailProps) {
  return <main.Personal uid={_id} inline turn={useSeenLine()} />;
});

function press({ id }: PageNav): void {
  // Other buttons do nothing. For 'query' the mark is set to 0 first, then the query is started;
  // both events are bound in events.ts.
  if (id !== 'query') return;
  bus()?.emit(contacts.setCloudPageNav, { id, data: { mark: 0 } });
  bus()?.emit(contacts.colonyQuery);
}

const ContactsSummary = observer(function ContactsSummary({ data }: DetailProps) {
  // Only the list of outside contacts has buttons, which lead to other organisations.
  const buttons = data.id === 'other' ? store.state.cloud.cloudPageNav : [];
  return (
    <DetailCard picture={<Picture id={data.id} />} name={nameOf(data)}>
      {buttons.length > 0 &&
        buttons.map((one) => (
          <Button key={one.id} onClick={() => press(one)}>
            <Icon type={one.icon} />
            {getText(one.text, one.text)}
            {one.mark > 0 && (
              <i className="detail-mark" title={getText('colonyQuery.news', '有新的组织')} />
            )}
          </Button>
        ))}
    </DetailCard>
  );
});

const EmptyDetail = () => (
  <img className="main-none" src={picture} alt={getText('contactsLeft.nothing', '未选择联系人')} />
);

const PANELS = table<ComponentType<DetailProps>>({
  [DEPT]: DeptDetail,
  [USER]: UserDetail,
  [GROUP]: GroupDetail,
  [SUMMARY]: ContactsSummary,
});

/** The right half: whatever was chosen last. */
export const ContactsDetailPanel = observer(function ContactsDetailPanel() {
  const { contactsDetail } = store.state.contacts;
  // Runs the effect below on mounting and whenever the seen line moves. The effect reads _id from
  // the store when it runs, so choosing another detail doesn't refresh by itself.
  const line = useSeenLine();
  // biome-ignore lint/correctness/useExhaustiveDependencies: another line makes it old
  useEffect(() => refreshGroup(store.state.contacts.contactsDetail._id ?? ''), [line]);
  // A null type, as chooseNothing in events.ts sets it, finds no panel and ends at EmptyDetail.
  const Panel = PANELS[contactsDetail.type ?? ''] ?? EmptyDetail;
  return (
    <div className="contacts-detail">
      <Panel data={contactsDetail} />
    </div>
  );
});
