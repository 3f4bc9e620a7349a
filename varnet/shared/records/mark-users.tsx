import './im-tag.css';
import { getText } from '../lang';
import type { PickerItem } from '../types';

function tag(text: string, kind = '') {
  return (
    <span className={`im-tag${kind}`} data-tips={text}>
      {text}
    </span>
  );
}

function forbid(item: PickerItem): void {
  item.isChangeChecked = false;
  item.isSelected = false;
}

interface MarkOptions {
  users?: PickerItem[];
  /** People of other organisations can't be chosen. */
  extDisable?: boolean;
  robotDisable?: boolean;
  filterRobot?: boolean;
}

/** Tags what a picker lists, and locks who can't be chosen. Of several tags the last one counts. */
export function markExternalUsers({
  users = [],
  extDisable = true,
  robotDisable = false,
  filterRobot = false,
}: MarkOptions): PickerItem[] {
  for (const item of users) {
    if (item.isPublicGroup) item.small = tag(getText('tag.public', '公开'), ' im-tag4');
    if (item.isRobot) {
      if (robotDisable) forbid(item);
      item.small = tag(getText('tag.robot', '数字人'));
    }
    if (item.is_one_company === '0') {
      if (extDisable) forbid(item);
      const isContact = item.is_external_user === '1';
      const text = isContact ? getText('tag.friends', '联系人') : getText('tag.outside', '外部');
      item.small = tag(text, ' im-tag1');
    }
    if (item.isDeptGroup) item.small = tag(getText('tag.dept', '部门'), ' im-tag2');
  }
  const kept = filterRobot ? users.filter((item) => !item.isRobot) : users;
  return kept.map((item) => ({ itemType: 'user', path: [{ itemType: 'user' }], ...item }));
}
