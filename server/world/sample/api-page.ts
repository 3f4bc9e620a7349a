/*
 * Builds one HTML text that lists the operations of the client around it and lets each be called
 * by hand. The example arguments are turned into JSON when the module loads and become part of the
 * page's script. In the browser that script runs after APP_LIBRARY, because it uses the client
 * object defined there. Once client.ready resolves, each entry it delivers gets a row with an
 * editable argument, a button and a place for the answer.
 */
import { html } from '../../wire/answer';
import { APP_LIBRARY } from './app-library';
import { groupId, HOME, userId } from './logins';

/**
 * Both ids are computed with userId and not written out, so the examples follow if the numbering
 * of the home organisation changes.
 */
const COLLEAGUE = userId(HOME, 2);
const ANOTHER = userId(HOME, 3);

/** Arguments that show something. What isn't here is called without any. */
const EXAMPLES: Record<string, unknown> = {
  'biz.chat.toConversation': { chatId: COLLEAGUE, type: '1' },
  'biz.chat.pickConversation': { title: '选择会话' },
  'biz.chat.shareLink': { title: '接口示例', url: 'https://pellin.example/', content: '来自应用' },
  'biz.contact.choose': { title: '选人', max: 5 },
  'biz.contact.complexPicker': { title: '选人或部门' },
  'biz.contact.getDepartmentInfo': { departmentIds: ['0'] },
  'biz.customContact.choose': { title: '选一位', users: [COLLEAGUE, ANOTHER] },
  'biz.customContact.multipleChoose': { title: '选几位', users: [COLLEAGUE, ANOTHER] },
  'biz.user.getInfo': { ids: [COLLEAGUE] },
  // Every app is signed on to itself alone.
  'biz.user.login': { appId: '2006' },
  'biz.util.getItem': { key: 'example' },
  'biz.util.setItem': { key: 'example', value: { words: '存下来的值' } },
  'biz.util.removeItem': { key: 'example' },
  'biz.util.openLink': { url: 'https://pellin.example/' },
  'biz.util.openLinkCardUrl': { url: 'https://pellin.example/' },
  'biz.util.openNative': { name: 'userProfile', param: { uid: COLLEAGUE } },
  'biz.util.getImageUrlByFid': { fids: ['logo-2001'] },
  'biz.util.onH5AppParams': { a: 1 },
  'biz.util.cropImgDataURLByRect': { x: 0, y: 0, width: 200, height: 100 },
  'biz.util.openH5App': { appId: '2002', params: { from: 'example' } },
  'biz.util.showCombineMsgsModal': {
    dt: [
      { combine: { text: '聊天记录', msgs: [{ r: { type: '1' }, dt: [{ txt: { v: '你好' } }] }] } },
    ],
  },
  'zelvox.transport.transportRegister': { protocol: ['1007'] },
  'zelvox.transport.send': { words: '你好' },
  'zelvox.file.getInfo': { infos: [{ fid: 'logo-2001', file_id: '1' }] },
  'zelvox.file.open': { fileId: '1' },
  'zelvox.file.share': { ext: 'pdf', fid: 'logo-2001', name: '示例.pdf', size: 1024 },
  'zelvox.file.downloadFile': { fid: 'logo-2001', fileId: '2', fileName: 'logo.svg' },
  'zelvox.file.control': { fileId: '2', actionType: 2 },
  'zelvox.group.getInfo': { groupId: groupId(HOME, 1) },
  'device.notification.alert': { title: '审批已提交', message: '李四会在今天下班前处理。' },
  'device.notification.confirm': {
    title: '提交申请',
    message: '预算超出部门本月限额，仍要提交吗？',
    buttonLabels: ['仍要提交', '返回修改'],
  },
  'device.notification.prompt': { title: '退回申请', message: '请说明原因', value: '缺少报价单' },
  'device.notification.toast': { icon: 'success', text: '已保存', duration: 2 },
  'device.notification.actionSheet': {
    title: '添加附件',
    otherButtons: ['从本机选择', '从聊天记录选择'],
  },
  'device.notification.datePicker': { title: '提醒时间', showSwitch: true },
  'device.notification.showDeskNotify': {
    title: '接口示例',
    body: '点一下回到应用',
    params: { a: 1 },
  },
  'device.notification.updateMsgBox': {
    msgs: [{ key: '1', name: '接口示例', msg: '一条', count: 1 }],
  },
  'vantry.util.setBadgeNum': { num: 3 },
  'vantry.util.setNavBadgeNum': { tabAppId: '2006', num: 2 },
  'vantry.util.getSsoParams': { appid: '2006' },
};

/**
 * A row is a grid of two columns, filled in the order in which the script appends: name and button
 * share the first line, the input goes below the name, and the output spans the full width.
 * Another order in row.append would move them. The light-dark colours depend on the color-scheme
 * declared for the root; without it the light ones would apply.
 */
const STYLE = `:root{color-scheme:light dark;font:14px/1.5 -apple-system,"Segoe UI","Noto Sans CJK SC",sans-serif}
body{margin:0;padding:24px;background:light-dark(#f4f5f7,#1b1d21);color:light-dark(#1f2329,#e4e6ea)}
h1{font-size:16px;margin:0 0 16px}
ul{margin:0;padding:0;list-style:none;border-radius:8px;background:light-dark(#fff,#26292e)}
li{display:grid;grid-template-columns:minmax(0,1fr) auto;gap:4px 16px;padding:12px 16px}
li+li{border-top:1px solid light-dark(#e4e6ea,#34383f)}
input{width:100%;box-sizing:border-box;padding:4px 8px;border:1px solid light-dark(#c5ccd6,#4d5056);
border-radius:4px;background:none;color:inherit;font:12px/18px ui-monospace,monospace}
button{align-self:start;padding:4px 12px;border:1px solid light-dark(#c5ccd6,#4d5056);border-radius:4px;background:none;color:inherit;font:inherit}
output{grid-column:1/-1;font:12px/18px ui-monospace,monospace;overflow-wrap:anywhere;color:light-dark(#646a73,#9aa1ab)}`;

/**
 * The examples are inserted as a JavaScript literal, so their text must not hold a closing script
 * tag, which would end the element early. An example is found by key after a change of prefix:
 * biz.file.open takes the one of zelvox.file.open. An emptied input calls without an argument,
 * anything else is parsed as JSON. Answers longer than 600 characters are cut and end in an
 * ellipsis. An entry whose event is "1" is also listened to, and its row keeps the latest data;
 * null stands in for undefined there, since JSON.stringify(undefined) gives no string to measure.
 */
const SCRIPT = `
const examples = ${JSON.stringify(EXAMPLES)};
const list = document.querySelector('ul');
const short = (value) => { const words = JSON.stringify(value); return words.length > 600 ? words.slice(0, 600) + '…' : words; };
client.ready.then((entries) => {
  document.querySelector('h1 small').textContent = entries.length;
  for (const { key, event } of entries) {
    const row = document.createElement('li');
    row.dataset.key = key;
    const name = document.createElement('div');
    name.textContent = key;
    const data = document.createElement('input');
    data.ariaLabel = key;
    // The same operations stand under two names.
    const example = examples[key.replace('biz.file', 'zelvox.file')];
    data.value = example ? JSON.stringify(example) : '';
    const button = document.createElement('button');
    button.textContent = '调用';
    const output = document.createElement('output');
    button.onclick = async () => {
      output.textContent = '…';
      output.textContent = short(await client.call(key, data.value ? JSON.parse(data.value) : undefined));
    };
    if (event === '1') client.on(key, (told) => { row.dataset.heard = short(told ?? null); });
    row.append(name, button, data, output);
    list.append(row);
  }
});`;

/** Every operation that the client offers to web apps, to be tried out. */
export const apiPage = () =>
  html(`<!doctype html><html lang="zh"><meta charset="utf-8"><title>接口示例</title>
<style>${STYLE}</style><h1>接口示例 <small></small></h1><ul></ul>
<script>${APP_LIBRARY}${SCRIPT}</script></html>`);
