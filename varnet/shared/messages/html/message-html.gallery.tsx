/*
 * Draws one message text through msgTxt2html and innerHtml, with two mentions, a link, a line
 * break and a keyword in it, and below it the small label that markExternalUsers gives each of
 * five users.
 */
import type { Specimen } from '../../../../gallery/entry';
import { markExternalUsers } from '../../records';
import { innerHtml, msgTxt2html } from './index';

/**
 * Both names stand in the text between "@" and U+2004, so both become mentions. The list of
 * readers passed below holds only "1": 张三 shows as read, Emma as unread.
 */
const people = [
  { uid: '1', name: '张三' },
  { uid: '2', name: 'Emma' },
];

export default {
  title: ['消息文本', 'Message texts'],
  Show: ({ words }) => (
    <>
      <div
        style={{ maxWidth: '100%', font: 'var(--font-message)' }}
        // biome-ignore lint/security/noDangerouslySetInnerHtml: what it shows is this very conversion
        dangerouslySetInnerHTML={innerHtml(
          msgTxt2html(
            words(
              '@张三\u2004 @Emma\u2004 请看 https://pellin.example/plan?id=1\n重点是计划，周四下午在会议室讨论。',
              '@张三\u2004 @Emma\u2004 see https://pellin.example/plan?id=1\nThe plan is what counts: we discuss it on Thursday afternoon.',
            ),
            people,
            {},
            words('计划', 'plan'),
            ['1'],
          ),
        )}
      />
      <div className="row">
        {markExternalUsers({
          users: [
            { key: '1', is_one_company: '0' },
            { key: '2', is_one_company: '0', is_external_user: '1' },
            { key: '3', isDeptGroup: true },
            { key: '4', isPublicGroup: true },
            { key: '5', isRobot: true },
          ],
        }).map(({ key, small }) => (
          <span key={key}>{small}</span>
        ))}
      </div>
    </>
  ),
} satisfies Specimen;
