// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test } from 'vitest';
import { clearPage, fakePage } from '../../shared/page/page.fake';
import type { BucketName, SearchEntry, TabName } from '../store/search';
import { conversationOf, entryOf, fileOf } from '../store/search/entries';
import { type ItemLines, linesOf } from './item-lines';

// The user's organisation '1' decides which groups are outside. Peer 7 has a name and a
// description of the user's own, peer 8 only a name.
beforeEach(() => {
  fakePage({
    login: { cid: '1' },
    aliases: {
      7: { alias: '老李', description: '负责桌面端升级与签名' },
      8: { alias: '桌面端' },
    },
  });
});
afterEach(clearPage);

/**
 * The defaults are the first tab and the keyword that most of the samples contain.
 */
const show = (data: SearchEntry, stateKey: BucketName, tab: TabName = 'all', keyword = '升级') =>
  linesOf({ data, stateKey, currTabKey: tab, keyword });

const li = { uid: '7', name: '李四', depts: [{ name: '客户端组' }] };
const plain = ({ title, note, summary, tag }: ItemLines) => [
  title.plain,
  note?.plain,
  summary?.plain,
  tag?.label,
];

test('a person is shown with the user’s own name and what he noted, from the keyword on', () => {
  // The server marks its hits with `<hi>`; those marks must not reach the row.
  const highlight = { 'description.en': ['负责桌面端<hi>升级</hi>与签名'] };
  const lines = show(entryOf({ ...li, highlight, isOutter: '1' }), 'searchUser');
  expect(plain(lines)).toEqual([
    '老李（李四）',
    '描述：负责桌面端升级与签名',
    '客户端组',
    '联系人',
  ]);
  expect(lines.tip).toBe('名称：李四\n备注：老李');
  // The five characters before the keyword give way to "…". The label stays in front, and the
  // plain text above stays whole.
  expect(lines.note?.html).toBe('描述：…<span class="hightlight">升级</span>与签名');
});

// Each row has the hit, then the expected title, summary and tag. The second group has no type and
// belongs to the user's organisation, so it gets no tag.
test.each<[string, object, (string | undefined)[]]>([
  ['by its name', { gid: '9', name: '升级群', cid: '1', type: '105' }, ['升级群', '', '内部']],
  ['of the user’s own name', { gid: '8', name: 'G', cid: '1' }, ['桌面端', '群名称：G', undefined]],
  [
    'by a member',
    {
      gid: '9',
      name: 'G',
      cid: '2',
      public: true,
      highlight: { 'member.name': ['<hi>李四</hi>'], 'member.uid': ['7'] },
    },
    ['G', '包含：老李（李四）', '外部'],
  ],
])('a group that is found %s', (_, hit, [title, summary, tag]) => {
  const lines = show(entryOf(hit), 'searchGroup');
  // A missing summary is compared as an empty text, while a missing tag stays undefined.
  expect([lines.title.plain, lines.summary?.plain ?? '', lines.tag?.label]).toEqual([
    title,
    summary,
    tag,
  ]);
});

test('a conversation says who wrote what was found, but not among messages that show it', () => {
  const message = { svr_msg_id: '1', from_uid: '5', sender_name: '张三', content: '升级' };
  // The same message is given twice, and one must remain.
  const found = conversationOf({ gid: '9', name: 'G', part: { hits: [message, message] } });
  expect(found.list).toHaveLength(1);
  expect(show(found, 'searchMsg').summary?.plain).toBe('张三：升级');
  // In the tab of messages the sender is left out of the same summary.
  expect(show(found, 'searchMsg', 'msg').summary?.plain).toBe('升级');
});

test('a file is shown by its name, then who sent it; nothing in either is taken for markup', () => {
  // The sender's name differs from the conversation's, so it is the one shown. Extension and size
  // come from the JSON in `msg_body`: "PDF" becomes "pdf", and 2048 bytes are shown as "2KB".
  const file = fileOf({
    name: 'G',
    from_name: '<b>Li</b>',
    content: '说明<i>.pdf',
    send_time: '1700000000',
    msg_body: '{"dt":[{"file":{"ext":"PDF","s":2048}}]}',
  });
  expect(file).toMatchObject({ fileExt: 'pdf', fileSize: '2048' });
  const lines = show(file, 'v1FileMsgs', 'v1msg', '说明');
  expect(lines).toMatchObject({ size: '2KB', tip: '文件名：说明<i>.pdf\n发送人：<b>Li</b>' });
  // Only the span is real markup; the `<i>` of the file's name comes out encoded. The tooltip
  // above keeps it as it is, being plain text.
  expect(lines.title.html).toBe('<span class="hightlight">说明</span>&lt;i&gt;.pdf');
  expect(lines.summary?.html).toBe('&lt;b&gt;Li&lt;/b&gt;');
});
