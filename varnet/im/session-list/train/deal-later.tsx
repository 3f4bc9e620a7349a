/*
 * Draws the panel of messages put aside for later, with one tab for the pending ones and one for
 * those done. It keeps no state of its own: `item.list.type` says which tab the loaded records
 * belong to, and the link, the row menus and the text of an empty list all follow from it. A
 * change of tab, a retry and the next page go through the same action, getDealLaterList, with
 * different arguments.
 */
import ondrel from 'ondrel';
import { getText } from '../../../shared/lang';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { store } from '../../store';
import { type ItemOf, nameOf, trainActions } from './items';
import { TrainPanel } from './panel';
import { Sender, TrainRow, timeOf } from './row';

type Record = ItemOf<'todo'>['list']['datas'][number];

/**
 * Both values serve as tab keys and as the `type` of a request, and DONE also as the status to
 * clear. They are compared with ===, so a key that comes back from a tab has to be a number again
 * before it is used.
 */
const PENDING = 0;
const DONE = 1;

const tabName = (type: number): string =>
  type === PENDING ? getText('msgTrain.pending', '未处理') : getText('msgTrain.done', '已处理');

/**
 * A pending record can be marked as done or removed, a done one only removed. The row passes this
 * as a function, so the entries are built when the menu is opened.
 */
function menuOf({ deal_id }: Record, type: number) {
  const done = {
    title: tabName(DONE),
    onClick: () => void trainActions()?.doneDealLater({ deal_id }),
  };
  const remove = {
    title: getText('msgTrain.remove', '删除'),
    onClick: () => void trainActions()?.removeDealLater({ deal_id }),
  };
  return type === PENDING ? [[done], [remove]] : [[remove]];
}

/**
 * A missing time becomes NaN, and NaN > 0 is false, so undefined, 0 and "0" all leave the icon
 * out.
 */
function Reminder({ at }: { at: unknown }) {
  if (!(Number(at) > 0)) return null;
  const title = getText('msgTrain.remindAt', '定时提醒时间：') + timeOf(at, 2);
  return <SvgIcon type="icontixing" title={title} />;
}

function LaterRow({ record, type }: { record: Record; type: number }) {
  const { conv_id, conv_type, msg, update_at, remind_at } = record;
  // Without `json` or its `u` the three fields are undefined, and Sender has to do with that.
  const { uid, n, a } = msg.json?.u ?? {};
  const updated = timeOf(update_at);
  const times =
    `${tabName(type)}${getText('msgTrain.updatedAt', '更新时间：')}${updated}\n` +
    `${getText('msgTrain.sentAt', '原消息发送时间：')}${timeOf(msg.msg_time)}`;
  // Only a group is named under the message; in a chat of two the sender already tells where it is
  // from.
  const isOfGroup = conv_type === ondrel.CONVERSATION_TYPE_GROUP;
  return (
    <TrainRow
      place={{ type: conv_type, sessionId: conv_id, serverId: msg.msg_srv_id }}
      from={isOfGroup ? store.state.session.sessionInfo.get(conv_id)?.title : undefined}
      menu={() => menuOf(record, type)}
    >
      <Sender
        uid={uid}
        name={n}
        avatar={a}
        mark={<Reminder at={remind_at} />}
        time={<time title={times}>{updated}</time>}
        text={msg.text}
      />
    </TrainRow>
  );
}

export function DealLater({ item }: { item: ItemOf<'todo'> }) {
  const { type, datas, noMore, loading, next_order_id } = item.list;
  const isPending = type === PENDING;
  // The link acts on the whole tab, not on the rows loaded so far, so neither action gets any ids.
  // It is left out while the tab has no rows.
  const link = isPending
    ? {
        text: getText('msgTrain.allDone', '全部已处理'),
        onClick: () => trainActions()?.completeDealLater(),
      }
    : {
        text: getText('msgTrain.removeDone', '清空已处理'),
        onClick: () => trainActions()?.removeAllDealLater({ status: DONE }),
      };
  // The next page starts from the next_order_id that came with the list. Once noMore is set,
  // reaching the end asks for nothing.
  return (
    <TrainPanel
      title={nameOf(item)}
      link={datas.length > 0 ? link : undefined}
      tabs={[PENDING, DONE].map((key) => ({ key, name: tabName(key) }))}
      current={type}
      onTab={(key) => trainActions()?.getDealLaterList({ type: Number(key) })}
      isLoading={loading}
      hasFailed={item.hasFailed}
      retry={() => trainActions()?.getDealLaterList({ type })}
      none={
        isPending
          ? getText('msgTrain.noneOpen', '没有未处理的消息')
          : getText('msgTrain.noneDone', '没有已处理的消息')
      }
      hint={isPending ? getText('msgTrain.laterHint', '可在消息上右键添加“稍后处理”') : undefined}
      onEnd={() =>
        noMore ? undefined : trainActions()?.getDealLaterList({ type, order_id: next_order_id })
      }
      rows={datas.map((record) => <LaterRow key={record.deal_id} record={record} type={type} />)}
    />
  );
}
