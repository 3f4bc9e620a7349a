import { get } from 'lodash-es';
import { useState } from 'react';
import { getText } from '../../../shared/lang';
import { innerHtml, msgTxt2html } from '../../../shared/messages/html';
import { imAction } from '../../../shared/page';
import { showWorkState } from '../../work-state';
import type { Person, ProfileItem } from '../person';
import { FieldEditor } from './field-editor';
import { Mobile, needsMobileRow } from './mobile';
import { EditButton, LinkButton, Row } from './row';
import { textsOf } from './values';

const SIGN = 'user_info.sign';
const WORK_TAG = 'user_custom_info.worktag';
const WORK_STATE = 'user_custom_info.workstate';
const MOBILE = 'user_info.mobile';

/** These may hold links. */
const RICH: readonly string[] = [SIGN, WORK_TAG, WORK_STATE];

/** An e-mail address is best broken behind its sign. */
function Plain({ value }: { value: string }) {
  const [name, ...rest] = value.split('@');
  if (rest.length !== 1) return value;
  return (
    <>
      {name}@<wbr />
      {rest}
    </>
  );
}

interface ValueProps {
  item: ProfileItem;
  value: string;
}

function Value({ item: { key, isLink }, value }: ValueProps) {
  if (isLink && value) {
    const open = () => void imAction()?.additional.openUrl(value);
    return <LinkButton onClick={open}>{getText('infoCard.view', '查看')}</LinkButton>;
  }
  if (key === WORK_TAG && !value) {
    const hint = '请填写你负责的业务，该内容支持搜索，方便更多人联系到你';
    return <span className="hint">{getText('infoCard.workTagHint', hint)}</span>;
  }
  if (!RICH.includes(key)) return <Plain value={value} />;
  // biome-ignore lint/security/noDangerouslySetInnerHtml: the converter escapes what the person wrote
  return <span dangerouslySetInnerHTML={innerHtml(msgTxt2html(value))} />;
}

interface ProfileRowsProps {
  item: ProfileItem;
  person: Person;
  onUpdateUserInfo(values: Readonly<Record<string, string>>): void;
}

/** A field of the profile. Somebody in two departments has two rows for them. */
export function ProfileRows({ item, person, onUpdateUserInfo }: ProfileRowsProps) {
  const { key, label, group, isOpen } = item;
  const [isEdited, edit] = useState(false);
  const isEditable = person.isSelf && (isOpen || key === WORK_STATE);
  const isMobile = !person.isSelf && key === MOBILE;
  const texts = textsOf(get(person.customInfo, key)).filter((value) =>
    isMobile ? needsMobileRow(person, value) : isEditable || value,
  );
  const update = (value: string) => onUpdateUserInfo({ [key]: value });
  const start = () => (key === WORK_STATE ? showWorkState({ onUpdate: update }) : edit(true));

  const content = (value: string) => {
    if (isMobile) return <Mobile person={person} number={value} />;
    if (!isEditable) return <Value item={item} value={value} />;
    if (isEdited) {
      const end = () => edit(false);
      const isLong = key === SIGN;
      const longest = isLong || key === WORK_TAG ? 300 : 20;
      return (
        <FieldEditor
          path={key}
          label={label}
          value={value}
          longest={longest}
          isLong={isLong}
          onSaved={update}
          onClose={end}
        />
      );
    }
    const title = getText('infoCard.edit', '编辑“{text}”', { text: label });
    return (
      <>
        <Value item={item} value={value} />
        <EditButton title={title} onClick={start} />
      </>
    );
  };
  return texts.map((value, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: two posts may read alike
    <Row key={index} label={label} path={key} group={group}>
      {content(value)}
    </Row>
  ));
}
