/*
 * Draws a button for each kind of toast, which calls the `Message` method of that name, and one
 * more whose toast is closed by code.
 */
import type { Specimen } from '../../../../../gallery/entry';
import { Button } from '../button';
import { Message } from './index';

const kinds = ['info', 'success', 'error', 'warning', 'none'] as const;

export default {
  title: ['通知', 'Toasts'],
  Show: ({ words }) => (
    <div className="row">
      {kinds.map((kind) => (
        <Button
          key={kind}
          onClick={() =>
            Message[kind]({ content: words('已复制到剪切板。', 'Copied to the clipboard.') })
          }
        >
          {kind}
        </Button>
      ))}
      <Button
        onClick={() => {
          const close = Message.none({
            duration: 0,
            content: words(
              '请检查网络，若网络正常，可尝试重启APP。',
              'Check the network. If it works, restart the app.',
            ),
          });
          // A `duration` of 0 starts no timer, so the toast leaves through this call.
          setTimeout(close, 5000);
        }}
      >
        {words('五秒钟', 'Five seconds')}
      </Button>
    </div>
  ),
} satisfies Specimen;
