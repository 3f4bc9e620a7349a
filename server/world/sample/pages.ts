import { html } from '../../wire/answer';
import { APP_LIBRARY } from './app-library';

interface Row {
  title: string;
  note: string;
  state: string;
}

const PAGES: Record<string, { title: string; rows: Row[] }> = {
  approval: {
    title: '待我审批',
    rows: [
      { title: '赵敏 · 差旅申请', note: '上海 → 深圳，3 天，预算 ¥3,200', state: '待处理' },
      { title: '林子涵 · 采购申请', note: '绘图板 1 台，¥2,680', state: '待处理' },
      { title: '王小明 · 请假', note: '周五下午，半天', state: '待处理' },
      { title: '张三 · 报销单 BX-0317', note: '交通与餐饮，¥268.00', state: '已通过' },
    ],
  },
  calendar: {
    title: '今天',
    rows: [
      { title: '站会', note: '10:00 – 10:15', state: '线上' },
      { title: '客户端评审', note: '15:00 – 16:00 · 302 会议室', state: '我讲' },
      { title: 'Release call with Harbour & Vale', note: '17:30 – 18:00', state: '线上' },
    ],
  },
  release: {
    title: 'Release notes for the desktop client',
    rows: [
      { title: 'Start', note: 'The window opens in half the time.', state: '6.13' },
      { title: 'Search', note: 'Finds messages, files and people.', state: '6.13' },
      { title: 'Known limits', note: 'Silent updates need a restart of the client.', state: '' },
    ],
  },
  holiday: {
    title: '国庆假期安排',
    rows: [
      { title: '10 月 1 日至 7 日', note: '放假', state: '' },
      { title: '10 月 8 日', note: '正常上班', state: '' },
      { title: '值班', note: '李四、吴婷、陈国强', state: '线上' },
    ],
  },
  news: {
    title: '企业资讯',
    rows: [
      { title: '第三季度技术分享会', note: '从一次停机说起', state: '技术委员会' },
      { title: 'New canteen hours', note: 'From Monday, 11:15 to 13:30', state: '行政部' },
    ],
  },
  team: {
    title: '团队空间',
    rows: [
      { title: '桌面端 6.14', note: '12 位成员 · 3 个进行中的任务', state: '进行中' },
      { title: 'Website relaunch', note: '5 members', state: '进行中' },
      { title: '新员工入职', note: '本周到岗 2 人', state: '待处理' },
    ],
  },
  groupShare: {
    title: '群共享',
    rows: [
      { title: '桌面端升级流程说明（第三版）.pdf', note: '李四 · 昨天', state: '2.4MB' },
      { title: '测试用例与排期.csv', note: '冯雪 · 周二', state: '84.6KB' },
      { title: 'Release notes 6.13.pdf', note: 'Noah Fischer · 09-12', state: '36.1KB' },
    ],
  },
  robot: {
    title: '快捷操作',
    rows: [
      { title: '新建待办', note: '把选中的消息记成一件事', state: '打开' },
      { title: '提交工单', note: '交给 IT 服务台', state: '打开' },
      { title: '预订会议室', note: '按消息里的时间查找', state: '打开' },
    ],
  },
};

const STYLE = `:root{color-scheme:light dark;font:14px/1.5 -apple-system,"Segoe UI","Noto Sans CJK SC",sans-serif}
body{margin:0;padding:24px;background:light-dark(#f4f5f7,#1b1d21);color:light-dark(#1f2329,#e4e6ea)}
h1{font-size:16px;margin:0 0 16px}
ul{margin:0;padding:0;list-style:none;border-radius:8px;overflow:hidden;background:light-dark(#fff,#26292e)}
li{display:flex;align-items:center;gap:16px;padding:12px 16px}
li+li{border-top:1px solid light-dark(#e4e6ea,#34383f)}
div{flex:1}small{display:block;color:light-dark(#646a73,#9aa1ab)}
span,button{color:light-dark(#1b5fc4,#82aef5)}
button{border:0;padding:0;background:none;font:inherit;cursor:pointer}`;

/** The page greets its user, and asks the client around it to tell what a press has done. */
const SCRIPT = `
client.call('zelvox.user.getInfo').then(({ errcode, data }) => {
  if (Number(errcode) === 0) document.querySelector('h1 small').textContent = data.name;
});
const decide = async (button) => {
  const { title } = button.dataset;
  const { data } = await client.call('device.notification.confirm', {
    title, message: '确定处理这一项吗？', buttonLabels: ['处理', '取消'],
  });
  if (data.buttonIndex !== '0') return;
  button.replaceWith('已处理');
  client.call('device.notification.toast', { icon: 'success', text: '已处理' });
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

const stateOf = ({ title, state }: Row) =>
  ACTIONS.includes(state) ? `<button data-title="${title}">${state}</button>` : state;

const row = (one: Row) =>
  `<li><div>${one.title}<small>${one.note}</small></div><span>${stateOf(one)}</span></li>`;

/** A page of an application as the client shows it in a frame. */
export function appPage(name: string) {
  const { title, rows } = PAGES[name] ?? { title: name, rows: [] };
  return html(`<!doctype html><html lang="zh"><meta charset="utf-8"><title>${title}</title>
<style>${STYLE}</style><h1>${title} <small></small></h1><ul>${rows.map(row).join('')}</ul>
<script>${APP_LIBRARY}${SCRIPT}</script></html>`);
}
