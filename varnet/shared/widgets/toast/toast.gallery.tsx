/*
 * Draws one button for each kind of toast and one for a toast with a link. A click calls the
 * shared `toast` object, so the notices appear in the page's own box and not inside this
 * component.
 */
import { Button } from 'component-kit';
import type { Specimen } from '../../../../gallery/entry';
import { toast } from './index';

/**
 * `as const` keeps the exact names; with plain strings `toast[kind]` wouldn't pass the type check.
 */
const kinds = ['info', 'success', 'error', 'warning', 'loading'] as const;

export default {
  title: ['页面通知', 'Page toasts'],
  // The toasts by kind leave after three seconds. The one with the link has no duration, so it
  // needs its close button.
  Show: ({ words }) => (
    <div className="row">
      {kinds.map((kind) => (
        <Button
          key={kind}
          onClick={() =>
            toast[kind]({
              content: words('已复制到剪切板。', 'Copied to the clipboard.'),
              animate: true,
              duration: 3,
            })
          }
        >
          {kind}
        </Button>
      ))}
      <Button
        onClick={() =>
          toast.warning({
            closable: true,
            animate: true,
            content: (
              <>
                {words(
                  '请检查网络，若网络正常，可尝试重启。',
                  'Check the network, or try to restart.',
                )}{' '}
                <a href="#reconnect">{words('手动重连', 'Reconnect')}</a>
              </>
            ),
          })
        }
      >
        {words('带链接', 'With a link')}
      </Button>
    </div>
  ),
} satisfies Specimen;
