/*
 * Holds the sample conversations with applications: plain texts, a form to fill in, a request to
 * answer, news articles and tasks. Small helpers turn short arguments into the content of a card,
 * and card makes a piece of it that can stand in a line. In the task thread TASKS is the author
 * throughout, while the app_id of a card tells which feed it belongs to.
 */
import { HANDLED, PENDING } from '../../apps';
import { APPROVAL, CALENDAR, COMPANY_NEWS, TASK_FEEDS, TASKS } from '../apps';
import { card } from '../pieces';
import type { Thread } from './thread';

/**
 * Taken by position: if the first two entries of TASK_FEEDS change places, the expense claims
 * below go out under the helpdesk's id and the other way round.
 */
const [expenses, helpdesk] = TASK_FEEDS.map(({ id }) => id);

/**
 * The order matters, because the travel form takes entry 1, the filled button, and replaces
 * nothing but its text. Colours are hex digits without a number sign.
 */
const ANSWERS = [
  { text: '退回', color: '1b5fc4', bordercolor: 'c9d3e2' },
  { text: '同意', color: 'fff', bgcolor: '2c6bd6' },
];

const PROJECTS = [
  { text: '桌面端升级', desc: 'MY-2027-003' },
  { text: 'Partner portal', desc: 'MY-2027-011' },
  { text: '客服工作台', desc: 'MY-2026-042' },
];

/**
 * A field that is only shown; one that has to be filled in carries input instead of text.
 */
const row = (name: string, text: string) => ({ name, text });

/** A form of every field that a card can have. */
const TRAVEL_FORM = {
  id: 'travel-form',
  head: { text: '差旅申请' },
  body: {
    title: '请补全行程后提交',
    content: '提交后由直属主管和行政部依次审批，一般在一个工作日内完成。',
  },
  fields: [
    row('申请人', '张三'),
    row('部门', '桌面端组'),
    { name: '目的地', input: { type: 'text', must: true, hint: '城市' } },
    { name: '预算', input: { type: 'text', childtype: '2', must: true, hint: '元' } },
    {
      name: '交通方式',
      input: {
        type: 'combox',
        must: true,
        list: [
          { key: 'rail', val: '高铁' },
          { key: 'air', val: '飞机' },
          { key: 'car', val: '公司用车' },
        ],
      },
    },
    { name: '出发时间', input: { type: 'datepicker', childtype: '1', must: true } },
    { name: '住宿', input: { type: 'radio', group: 'stay', name: '公司协议酒店', radio: true } },
    { name: '', input: { type: 'radio', group: 'stay', name: '自行预订' } },
    { name: '接机', input: { type: 'checkbox', name: '需要接机' } },
    { name: '同行人', input: { type: 'userpicker', limit: 5 } },
    {
      name: '项目',
      input: { type: 'datapicker', id: 'project', must: true, data: PROJECTS },
    },
    { name: '附件', input: { type: 'filepicker', limit: 3 } },
    { name: '事由', input: { type: 'text', childtype: '1', expand: false } },
  ],
  action: [
    { text: '存为草稿', color: '1b5fc4', bordercolor: 'c9d3e2' },
    { ...ANSWERS[1], text: '提交' },
  ],
  summary: '差旅申请：请补全行程后提交',
};

/**
 * Unlike the form above, this has text fields only, so the reader just picks one of the two
 * answers.
 */
const TRAVEL_REQUEST = {
  id: 'travel-117',
  url: '<web_open>/workbench/approval',
  head: { text: '差旅申请' },
  fields: [
    row('申请人', '赵敏'),
    row('目的地', '深圳，3 天'),
    row('预算', '3,200 元'),
    row('事由', '参加客户的年度评审'),
  ],
  action: ANSWERS,
  summary: '赵敏的差旅申请等待你处理',
};

/**
 * The title doubles as the summary. The image is a file id that the world has to hold, since the
 * sample's test looks up the images it finds in message bodies.
 */
const article = (title: string, content: string, image: string) => ({
  url: '<web_open>/workbench/news',
  body: { title, content, image },
  summary: title,
});

/**
 * Only a PENDING task gets buttons: for another status the spread of false adds nothing, and the
 * card has no action. The title is also the id, so two tasks with one title would share an id.
 * PENDING with “报销单 BX-0342” and ['金额', '86 元'] gives a card with that title as id, head and
 * summary, a field named 金额 with the text 86 元, and both answers.
 */
const task = (app: string | undefined, status: string, title: string, ...fields: string[][]) =>
  card(
    {
      id: title,
      head: { text: title },
      fields: fields.map(([name = '', text = '']) => row(name, text)),
      ...(status === PENDING && { action: ANSWERS }),
      summary: title,
    },
    { app_id: app, app_msg_status: status },
  );

/**
 * The one unread message of APPROVAL is its last line, the request that still waits for an answer.
 */
export const apps: Thread[] = [
  {
    with: APPROVAL,
    unread: 1,
    lines: [
      ['4 11:30', APPROVAL, '你的报销单 BX-0317（¥268.00）已通过。'],
      ['2 10:00', APPROVAL, card(TRAVEL_FORM)],
      [140, APPROVAL, card(TRAVEL_REQUEST)],
    ],
  },
  {
    with: CALENDAR,
    lines: [
      ['1 17:00', CALENDAR, '明天 10:00 站会 · 线上'],
      [128, CALENDAR, '15:00 客户端评审 · 302 会议室'],
    ],
  },
  {
    with: COMPANY_NEWS,
    lines: [
      ['5 08:30', COMPANY_NEWS, '回复“订阅”，每周一收到上周的资讯汇总。'],
      [
        '3 08:30',
        COMPANY_NEWS,
        card(article('第三季度技术分享会：从一次停机说起', '技术委员会', 'sample-venue')),
      ],
      [
        '1 08:30',
        COMPANY_NEWS,
        card(
          article(
            'New canteen hours, a second shuttle bus from the north gate, and what happens to the old bicycle shed',
            '行政部',
            'sample-photo',
          ),
        ),
      ],
    ],
  },
  {
    with: TASKS,
    lines: [
      [
        '6 10:00',
        TASKS,
        task(expenses, HANDLED, '报销单 BX-0317', ['金额', '268 元'], ['结果', '已付款']),
      ],
      [
        '4 16:00',
        TASKS,
        task(helpdesk, HANDLED, '工单 4471', ['问题', '打印机离线'], ['结果', '已解决']),
      ],
      [
        '2 09:10',
        TASKS,
        task(helpdesk, PENDING, '工单 4502', ['问题', '第二块屏幕'], ['请确认', '已送到工位']),
      ],
      [
        '1 17:20',
        TASKS,
        task(expenses, PENDING, '报销单 BX-0342', ['金额', '86 元'], ['缺少', '出租车票']),
      ],
    ],
  },
];
