// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { asked, ok } from './io.fake';
import { openTrain } from './train.fake';

// Puts the faked requests in place of the real ones, so that openStored can act as the server.
vi.mock('../../io', () => import('./io.fake'));

/** Keeps what is written, as the server does. */
function openStored(value: object) {
  const opened = openTrain();
  let stored = { key: 'fast_reply', value: JSON.stringify(value), md5: '0' };
  asked('GoGetConfByKeys').mockImplementation(async () => ok({ conf_datas: [stored] }));
  asked('GoSetConfByKeys').mockImplementation(async ({ conf_datas }) => {
    // A write based on an outdated md5 is refused, as it is when another device has saved in
    // between.
    if (conf_datas[0].md5 !== stored.md5) return { err_code: '10002031', err_msg: 'changed' };
    // The md5 simply counts the writes, '0', '1', '2', so a second save succeeds only if the store
    // took over the md5 of the first answer.
    stored = { ...conf_datas[0], md5: `${Number(stored.md5) + 1}` };
    return ok({ conf_datas: [stored] });
  });
  return { ...opened, read: () => JSON.parse(stored.value) };
}

const work = {
  classify_id: '20',
  classify_name: 'Work',
  replys: [{ id: '1', txt: 'on my way', type: 1 }],
};

test('replies are added, changed and removed in the stored object', async () => {
  const { train, state, read } = openStored({ classifys: [work], version: 2 });
  await train.getQuickReplyConf();
  const names = () => state.quickReplyConf.value.classifys?.map((one) => one.classify_name);
  // The second class was not stored; updateQuickReplyConf adds it in memory when no class has the
  // id '1'.
  expect(names()).toEqual(['Work', '默认分组']);

  const saved = { isOk: true, errMsg: '' };
  expect(await train.addQuickReply('later', '20')).toEqual(saved);
  expect(await train.addQuickReply('no', '20')).toEqual(saved);
  expect(await train.editQuickReply('here', '1', '20')).toEqual(saved);
  const [{ replys }] = read().classifys;
  expect(replys.map(({ txt }: { txt: string }) => txt)).toEqual(['here', 'later', 'no']);
  // Editing replaces only the text; the other fields of the reply stay.
  expect(replys[0].type).toBe(1);
  expect(await train.delQuickReply(replys[1].id, '20')).toEqual(saved);
  expect(read().classifys[0].replys).toHaveLength(2);
  expect(read()).toMatchObject({ version: 2, modify_time: expect.stringMatching(/^\d+$/) });
});

test('a reply that can’t go to another class stays where it is', async () => {
  const { train, read } = openStored({ classifys: [work] });
  await train.getQuickReplyConf();
  // The reply is taken out of a copy before the missing class '99' is noticed. The refusal
  // discards that copy, so the stored object remains untouched.
  expect(await train.moveQuickReply('on my way', '1', '20', '99')).toMatchObject({ isOk: false });
  expect(read().classifys).toEqual([work]);
  // Class '1' exists only in memory up to here. This save is what writes it to the server,
  // together with the moved reply.
  expect(await train.moveQuickReply('soon', '1', '20', '1')).toMatchObject({ isOk: true });
  expect(read().classifys).toMatchObject([{ replys: [] }, { replys: [{ txt: 'soon' }] }]);
});

test('a class that has gone is selected no more', async () => {
  const { train, state } = openStored({ classifys: [work] });
  await train.getQuickReplyConf();
  train.setCurrQuickReplyClsId('20');
  await train.replaceQuickReplyCls([train.creatQRCls('Other')]);
  // Class '20' was selected and is not among the saved ones, so the selection falls back to the
  // default class, which is added again.
  expect(state.currQuickReplyClsId).toBe('1');
});

test('nothing is written over replies that couldn’t be read', async () => {
  const { train, read } = openStored({ classifys: [work] });
  await train.getCloudConfs();
  // Fails one read only; the reads made by the saves below succeed again.
  asked('GoGetConfByKeys').mockResolvedValueOnce({ err_code: '-3' });
  await train.getQuickReplyConf();
  const only = [train.creatQRCls('Only')];
  // The save itself manages to read the replies, but the given list was made before that, by
  // somebody who could not see them. Writing it would lose class 'Work'.
  expect(await train.replaceQuickReplyCls(only)).toMatchObject({ isOk: false });
  expect(read().classifys).toEqual([work]);
  // Adding is allowed in the same situation, since it changes the classes just read and needs no
  // earlier view of them.
  expect(await train.addQuickReply('later', '20')).toMatchObject({ isOk: true });
  expect(read().classifys[0].replys).toHaveLength(2);
});

test('what can’t be saved says why and changes nothing', async () => {
  const { train, state } = openStored({ classifys: [work] });
  await train.getQuickReplyConf();
  const missing = [
    train.addQuickReply('x', '99'),
    train.editQuickReply('x', '99', '20'),
    train.delQuickReply('1', '99'),
  ];
  expect((await Promise.all(missing)).map(({ errMsg }) => errMsg)).toEqual([
    '数据异常，没有找到要添加到的分组。',
    '数据异常，没有找到要编辑的快捷回复。',
    '数据异常，没有找到要删除的快捷回复。',
  ]);
  // The edits refuse before anything is sent, so the server never sees an unchanged object.
  expect(asked('GoSetConfByKeys')).not.toHaveBeenCalled();

  asked('GoSetConfByKeys').mockResolvedValueOnce({ err_code: '5', err_msg: 'busy' });
  expect(await train.addQuickReply('x', '20')).toEqual({ isOk: false, errMsg: 'busy' });
  // A success without the stored object counts as a failure, because there is no new md5 to base
  // the next save on.
  asked('GoSetConfByKeys').mockResolvedValueOnce(ok({ conf_datas: [] }));
  expect((await train.addQuickReply('x', '20')).errMsg).toBe('服务端返回快捷回复数据异常。');
  // Neither failed attempt shows up in memory: only what the server confirms is taken over.
  expect(state.quickReplyConf.value.classifys?.[0]?.replys).toHaveLength(1);
});
