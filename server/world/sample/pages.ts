/*
 * Builds the small web pages of sample applications: a title, a list of rows, and a button in each
 * row that calls for action. appPage picks the rows by name and joins style, list and script into
 * one document. In the browser the script greets the user by name and chooses what a button does
 * by its label: 待处理 asks for confirmation and posts the row's title to /workbench/answered, while
 * 打开 asks the client for the messages under the message_key of the address. The title ties both
 * sides together, for the answered requests come back as titles.
 */
import { html } from '../../wire/answer';
import { APP_LIBRARY } from './app-library';
import { REQUESTS } from './approvals';

/**
 * The state is shown at the end of the row, and also decides what the row can do: the two words in
 * ACTIONS become buttons, anything else stays plain text.
 */
type Row = [title: string, note: string, state: string];

/**
 * Keyed by the name that appPage is given. The approvals are made from REQUESTS, so a request
 * added there appears here as waiting. On loading, the script looks at the first button only: if
 * it says 待处理, the page asks which requests have been answered already. A page that mixes both
 * labels must therefore have a waiting row first for this to happen.
 */
const PAGES: Record<string, { title: string; rows: Row[] }> = {
  approval: {
    title: '待我审批',
    rows: [
      ...REQUESTS.map(([request, note]): Row => [request, note, '待处理']),
      ['张三 · 报销单 BX-0317', '交通与餐饮，¥268.00', '已通过'],
    ],
  },
  calendar: {
    title: '今天',
    rows: [
      ['站会', '10:00 – 10:15', '线上'],
      ['客户端评审', '15:00 – 16:00 · 302 会议室', '我讲'],
      ['Release call with Harbour & Vale', '17:30 – 18:00', '线上'],
    ],
  },
  release: {
    title: 'Release notes for the desktop client',
    rows: [
      ['Start', 'The window opens in half the time.', '6.13'],
      ['Search', 'Finds messages, files and people.', '6.13'],
      ['Known limits', 'Silent updates need a restart of the client.', ''],
    ],
  },
  holiday: {
    title: '国庆假期安排',
    rows: [
      ['10 月 1 日至 7 日', '放假', ''],
      ['10 月 8 日', '正常上班', ''],
      ['值班', '李四、吴婷、陈国强', '线上'],
    ],
  },
  news: {
    title: '企业资讯',
    rows: [
      ['第三季度技术分享会', '从一次停机说起', '技术委员会'],
      ['New canteen hours', 'From Monday, 11:15 to 13:30', '行政部'],
    ],
  },
  team: {
    title: '团队空间',
    rows: [
      ['桌面端 6.14', '12 位成员 · 3 个进行中的任务', '进行中'],
      ['Website relaunch', '5 members', '进行中'],
      ['新员工入职', '本周到岗 2 人', '待处理'],
    ],
  },
  groupShare: {
    title: '群共享',
    rows: [
      ['桌面端升级流程说明（第三版）.pdf', '李四 · 昨天', '2.4MB'],
      ['测试用例与排期.csv', '冯雪 · 周二', '84.6KB'],
      ['Release notes 6.13.pdf', 'Noah Fischer · 09-12', '36.1KB'],
    ],
  },
  robot: {
    title: '快捷操作',
    rows: [
      ['新建待办', '把选中的消息记成一件事', '打开'],
      ['提交工单', '交给 IT 服务台', '打开'],
      ['预订会议室', '按消息里的时间查找', '打开'],
    ],
  },
};

/**
 * The growing div pushes the state to the right edge of its row. A small element is a block, so
 * the note stands beneath its title, and the user's name beneath the heading.
 */
const STYLE = `:root{color-scheme:light dark;font:14px/1.5 -apple-system,"Segoe UI","Noto Sans CJK SC",sans-serif}
body{margin:0;padding:24px;background:light-dark(#f4f5f7,#1b1d21);color:light-dark(#1f2329,#e4e6ea)}
h1{font-size:16px;margin:0 0 16px}
ul{margin:0;padding:0;list-style:none;border-radius:8px;overflow:hidden;background:light-dark(#fff,#26292e)}
li{display:flex;align-items:center;gap:16px;padding:12px 16px}
li+li{border-top:1px solid light-dark(#e4e6ea,#34383f)}
div{flex:1}small{display:block}
small,span{color:light-dark(#646a73,#9aa1ab)}
button{color:light-dark(#1b5fc4,#82aef5);border:0;padding:0;background:none;font:inherit;cursor:pointer}`;

/** The page greets its user, and asks the client around it to tell what a press has done. */
const SCRIPT = `
const user = client.call('zelvox.user.getInfo').then(({ errcode, data }) => {
  if (Number(errcode) !== 0) return {};
  document.querySelector('h1 small').textContent = data.name;
  return data;
});
/** Tells of a request that the user has answered, and shows those that he has answered elsewhere. False: nobody heard. */
const keepAnswered = async (request = '') => {
  const { token } = await user;
  if (!token) return true;
  const body = new URLSearchParams({ access_token: token, request });
  const got = await fetch('/workbench/answered', { method: 'POST', body }).catch(() => undefined);
  if (!got?.ok) return false;
  const { datas = [] } = await got.json();
  for (const button of document.querySelectorAll('button')) {
    if (datas.includes(button.dataset.title)) button.replaceWith('已处理');
  }
  return true;
};
if (document.querySelector('button')?.textContent === '待处理') keepAnswered();
const decide = async (button) => {
  const { title } = button.dataset;
  const { data } = await client.call('device.notification.confirm', {
    title, message: '确定处理这一项吗？', buttonLabels: ['处理', '取消'],
  });
  if (data.buttonIndex !== '0') return;
  const isKept = await keepAnswered(title);
  if (isKept) button.replaceWith('已处理');
  const said = isKept ? { icon: 'success', text: '已处理' } : { icon: 'error', text: '网络异常，请重试' };
  client.call('device.notification.toast', said);
};
/** The messages from which the user came are handed over under a key. */
const useMessages = async (button) => {
  const key = new URLSearchParams(location.hash.split('?')[1]).get('message_key');
  const { errcode, data } = await client.call('biz.util.getBlockActionSourceDetail', { key });
  const count = Number(errcode) === 0 ? data.length : 0;
  const text = button.dataset.title + '：' + (count ? '收到 ' + count + ' 条消息' : '没有收到消息');
  client.call('device.notification.toast', { icon: count ? 'success' : 'info', text });
};
for (const button of document.querySelectorAll('button')) {
  button.onclick = () => (button.textContent === '打开' ? useMessages(button) : decide(button));
}`;

/** Something to press. */
const ACTIONS = ['待处理', '打开'];

/**
 * data-title carries the title to the script, which shows it in the dialog, posts it as the
 * request and compares it with the answered ones. A row with '打开' so ends in a button, and one
 * with '线上' in the bare word.
 */
const row = ([title, note, state]: Row) => {
  const end = ACTIONS.includes(state) ? `<button data-title="${title}">${state}</button>` : state;
  return `<li><div>${title}<small>${note}</small></div><span>${end}</span></li>`;
};

/** A page of an application as the client shows it in a frame. */
export function appPage(name: string) {
  // An unknown name still gives a page, with the name as its heading and an empty list.
  const { title, rows } = PAGES[name] ?? { title: name, rows: [] };
  // The empty small element in the heading is where the script writes the user's name. The script
  // has to stand below the list, because it looks up the buttons as soon as it runs. APP_LIBRARY
  // goes ahead of SCRIPT, which uses `client` without defining it.
  return html(`<!doctype html><html lang="zh"><meta charset="utf-8"><title>${title}</title>
<style>${STYLE}</style><h1>${title} <small></small></h1><ul>${rows.map(row).join('')}</ul>
<script>${APP_LIBRARY}${SCRIPT}</script></html>`);
}
