/*
 * Shows the selected favourite with tools to export, forward and delete it, or a notice in its
 * place. The pane looks the current id up in the store: a usable record goes to `Content`, which
 * gets its messages in one common shape from `messagesOf`. A missing record or one with `errMsg`
 * goes to `Instead`, which combines that with the status of the list to choose between loading,
 * failure and emptiness. As both are observers, the view follows the store without any state of
 * its own.
 */
import { observer } from 'mobx-react';
import { getText } from '../../shared/lang';
import { kinds } from '../../shared/messages';
import { dateFormat, getMsgsTitle } from '../../shared/shared-utils';
import { text } from '../../shared/values/read';
import { ListState, LoadFailed } from '../../shared/widgets/list-state';
import { ExportRecords } from '../records/export';
import { type KeptMessage, KeptMessages } from '../records/kept-messages';
import { store } from '../store';
import type { FavouriteRecord } from '../store/favourites';
import { deleteCollection, forwardCollection } from './actions';

/** What stands in place of the messages. */
const Instead = observer(function Instead({ isLost }: { isLost: boolean }) {
  const { status, keyword, types, currId } = store.state.collection;
  const { switchCollection, getCollectionList } = store.action.collection;
  // A selected id without a record counts as loading, whatever the status of the list. This test
  // comes first, so a lost favourite also shows as loading while the list itself loads.
  if (status === 'loading' || (currId && !isLost)) {
    return <ListState text={getText('mycollection.loading', '加载中...')} />;
  }
  // The retry repeats what failed: the request for this favourite if its record is lost, otherwise
  // the one for the list.
  if (status === 'error' || isLost) {
    return (
      <LoadFailed
        text={getText('mycollection.collectionNetError', '收藏加载失败，请检查网络')}
        retry={() => void (isLost ? switchCollection(currId) : getCollectionList())}
      />
    );
  }
  // With a loaded list and nothing selected, the pane stays blank.
  if (status !== 'empty') return null;
  const isSearched = keyword || types;
  // Inside this function the constant hides the imported `text` reader.
  const text = isSearched
    ? getText('mycollection.noMatch', '没有符合搜索条件的收藏记录。')
    : getText('mycollection.collectionEmpty', '暂无收藏');
  return <ListState icon="none-kept" text={text} />;
});

/** The messages of a favourite. If it is one merged message, those inside it. */
function messagesOf({ msgs }: FavouriteRecord): { title?: string; messages: KeptMessage[] } {
  const [only] = msgs;
  // A merged message is unpacked only if it stands alone; among several it stays one message of
  // the list. Inside it, sender and time come from each body, whereas below they come from the
  // favourite's own fields.
  if (only && msgs.length === 1 && only.msg_type === kinds.mergedRecord.type) {
    const { title, msgs: bodies } = kinds.mergedRecord.read(only.msg_content);
    return {
      title: title || getText('messagePage.merged.title', '聊天记录'),
      messages: bodies.map((msg) => ({ msg, fromId: msg.u?.uid, time: text(msg.r?.ts) })),
    };
  }
  const messages = msgs.map(({ sender_uid, msg_time, msg_content }) => ({
    fromId: sender_uid,
    time: msg_time,
    msg: msg_content,
  }));
  return { messages };
}

function Content({ favourite }: { favourite: FavouriteRecord }) {
  const { collect_id, object_type, sesName, tm_update } = favourite;
  const { title, messages } = messagesOf(favourite);
  // The export gets the messages as shown, so a lone merged message is already unpacked there.
  // Forwarding gets the favourite itself and sends such a message on as it is. The names double as
  // React keys and must differ.
  const tools = [
    {
      name: getText('mycollection.export', '导出'),
      run: () => ExportRecords.open({ title: getMsgsTitle(object_type, sesName), msgs: messages }),
    },
    {
      name: getText('mycollection.repeat', '转发'),
      run: () => forwardCollection(favourite),
    },
    {
      name: getText('mycollection.remove', '删除'),
      run: () => void deleteCollection(collect_id),
    },
  ];
  return (
    <>
      <header className="fav-head">
        <span>
          {getText('mycollection.time', '收藏时间：')}
          {dateFormat(Number(tm_update) * 1000, 2)}
        </span>
        {tools.map(({ name, run }) => (
          <button key={name} type="button" className="panel-link-default" onClick={run}>
            {name}
          </button>
        ))}
      </header>
      {title && <h3 className="fav-title one-line">{title}</h3>}
      <KeptMessages messages={messages} />
    </>
  );
}

/** The messages of the selected favourite. */
export const FavouriteContentPane = observer(function FavouriteContentPane() {
  const { currId, collections } = store.state.collection;
  // A record with `errMsg` means lost, no record at all means still awaited. The key on `Content`
  // gives each favourite a fresh instance, so state below it doesn't carry over to the next one.
  const favourite = collections.get(currId);
  return (
    <div className="fav-content-pane">
      {favourite && !('errMsg' in favourite) ? (
        <Content key={currId} favourite={favourite} />
      ) : (
        <Instead isLost={favourite !== undefined} />
      )}
    </div>
  );
});
