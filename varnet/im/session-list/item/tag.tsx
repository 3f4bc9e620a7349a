/*
 * Shows at most one tag for a row: the type selects the rules for groups or for persons, and the
 * first rule that applies wins. A row of another type, or one that fits no rule, shows nothing.
 */
import ondrel from 'ondrel';
import { getText } from '../../../shared/lang';
import { loginText } from '../../../shared/page';
import type { SessionRecord } from '../../../shared/types';

type Tagged = Partial<
  Pick<
    SessionRecord,
    | 'type'
    | 'groupType'
    | 'host_cid'
    | 'isPublicGroup'
    | 'label'
    | 'isExternalUser'
    | 'isOneCompany'
  >
>;

interface Kind {
  text: string;
  className: string;
}

const outside = (): Kind => ({ text: getText('tag.outside', '外部'), className: 'im-tag1' });

function kindOfGroup({ groupType, host_cid, isPublicGroup }: Tagged): Kind | undefined {
  const cid = loginText('cid');
  // Comes before the companies are compared, so a department group of another company is still
  // tagged as a department.
  if (groupType === ondrel.GROUP_TYPE_DEPT) {
    return { text: getText('tag.dept', '部门'), className: 'im-tag2' };
  }
  // Both ids must be known: if either is missing, the group isn't called external and may still
  // get the public tag.
  if (cid && host_cid && cid !== host_cid) return outside();
  return isPublicGroup ? { text: getText('tag.public', '公开'), className: 'im-tag4' } : undefined;
}

function kindOfPerson({ label, isExternalUser, isOneCompany }: Tagged): Kind | undefined {
  // A missing label becomes NaN, which isn't above 0, so the later rules decide.
  if (Number(label) > 0) return { text: getText('tag.robot', '数字人'), className: '' };
  if (isExternalUser === '1') {
    return { text: getText('tag.friends', '联系人'), className: 'im-tag1' };
  }
  // Only the text '0' marks an outsider; an undefined value gives no tag.
  return isOneCompany === '0' ? outside() : undefined;
}

/** Tags that tell outsiders of the organisation, and the kinds of groups. */
export function Tag({ row }: { row: Tagged }) {
  const isGroup = row.type === ondrel.CONVERSATION_TYPE_GROUP;
  const isPerson = row.type === ondrel.CONVERSATION_TYPE_SINGLE;
  const kind = isGroup ? kindOfGroup(row) : isPerson ? kindOfPerson(row) : undefined;
  return (
    kind && (
      <span className={`im-tag ${kind.className}`} data-tips={kind.text}>
        {kind.text}
      </span>
    )
  );
}
