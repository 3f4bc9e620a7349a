/*
 * Draws the text fields empty, filled, disabled and multi-line. Texts go in as `defaultValue`, so
 * enabled fields can be edited without a change handler.
 */
import type { Specimen } from '../../../../../gallery/entry';
import { Input } from './index';

export default {
  title: ['输入', 'Fields'],
  Show: ({ words }) => (
    <>
      <Input placeholder={words('请输入群名称', 'Group name')} aria-label="empty" />
      <Input defaultValue={words('桌面端项目组', 'Desktop project')} aria-label="filled" />
      <Input disabled defaultValue={words('不可修改', 'Fixed')} aria-label="disabled" />
      <Input.TextArea placeholder={words('群公告', 'Notice')} aria-label="long" />
    </>
  ),
} satisfies Specimen;
