import ondrel from 'ondrel';
import { getText } from '../shared/lang';

interface GroupTagProps {
  groupType?: string;
  /** Of another organisation. */
  isOutside?: boolean;
  isPublic?: boolean;
}

/** What is special about a group. Only one thing is told, the first that counts. */
export function GroupTag({ groupType, isOutside, isPublic }: GroupTagProps) {
  if (groupType === ondrel.GROUP_TYPE_DEPT)
    return <span className="im-tag im-tag2">{getText('tag.dept', '部门')}</span>;
  if (isOutside) return <span className="im-tag im-tag1">{getText('tag.outside', '外部')}</span>;
  if (isPublic) return <span className="im-tag im-tag4">{getText('tag.public', '公开')}</span>;
  return null;
}
