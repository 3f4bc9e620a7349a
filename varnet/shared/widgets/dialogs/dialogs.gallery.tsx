/*
 * Shows three buttons that open the confirm, prompt and notice dialogs. The first two wait for the
 * promise and put the answer in a toast, so each way out can be checked by eye.
 */
import { Button } from 'component-kit';
import type { Specimen } from '../../../../gallery/entry';
import { toast } from '../toast';
import { confirmDialog, promptDialog, showDevelopingNotice } from './index';

export default {
  title: ['确认与输入', 'Confirm and prompt'],
  Show: ({ words }) => (
    <div className="row">
      <Button
        onClick={async () => {
          // Neither `onEnter` nor `onCancel` is passed: with one of them the call would return the
          // open dialog, not a promise.
          const answer = await confirmDialog({
            title: words('删除消息', 'Delete message'),
            content: words('确定要删除该消息吗？', 'Delete this message?'),
          });
          toast.info({ content: answer, duration: 3 });
        }}
      >
        {words('确认', 'Confirm')}
      </Button>
      <Button
        onClick={async () => {
          const { isEnter, value } = await promptDialog({
            title: words('备注', 'Remark'),
            message: words('请输入备注名', 'How do you call them?'),
            value: '张三',
          });
          // The cancel button gives `false: 张三` if nothing was typed.
          toast.info({ content: `${isEnter}: ${value}`, duration: 3 });
        }}
      >
        {words('输入', 'Prompt')}
      </Button>
      <Button onClick={showDevelopingNotice}>{words('待开发', 'Not there yet')}</Button>
    </div>
  ),
} satisfies Specimen;
