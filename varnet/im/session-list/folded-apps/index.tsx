/*
 * Draws the panel of folded apps: one article per app, with a head that opens its conversation and
 * the latest message as a card that opens its address. `FoldAppsPanel` takes the apps from the
 * store and hands its scrolling box and the handle of each picture to the object from `useSeen`,
 * which loads pictures as they come into view and then has the apps marked as read. The handles
 * travel through the `picture` ref, from the panel by way of `App` and `News` to the lazy image.
 */
import './folded-apps.css';
import { observer } from 'mobx-react';
import type { Ref } from 'react';
import { getText } from '../../../shared/lang';
import { beginningOf, decodeHTML, kinds, messageFormat } from '../../../shared/messages';
import { getFoldConf } from '../../../shared/records';
import { dateFormat } from '../../../shared/shared-utils';
import type { MessageBody, SessionRecord } from '../../../shared/types';
import { number, type Rec, record, text } from '../../../shared/values/read';
import { Guard } from '../../../shared/widgets/guard';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { UserAvatar } from '../../../shared/widgets/user-avatar';
import { isForOther } from '../../message-view/app-card/open';
import { Opening } from '../../message-view/app-card/parts';
import { LazyImage } from '../../message-view/bubbles/lazy-image';
import type { MessageItemHandle } from '../../message-view/item';
import { store } from '../../store';
import { useSeen } from './seen';

/**
 * Given to `setCurrent` in place of a conversation's id when the panel has run empty.
 */
const NONE = '-1';

function open(attachment: Rec): void {
  const { url, urltarget } = attachment;
  const address = text(url);
  // A message without an address opens nothing and only leaves a line in the console.
  if (!address) console.log('消息类型错误，无法打开详情：', attachment);
  else void store.action.additional.openUrl(address, { urltarget: text(urltarget) });
}

interface NewsProps {
  msg: MessageBody;
  /**
   * Ends at the lazy image, which is keyed by its file: when a new message brings another picture,
   * a new image is mounted and the ref is called for it. A message without a picture never calls
   * it.
   */
  picture: Ref<MessageItemHandle>;
}

/** What the app has said last. */
function News({ msg, picture }: NewsProps) {
  const attachment = kinds.appCard.read(msg);
  const { title, image } = record(attachment.body);
  // If the card has no title, the message's formatted text stands in for it.
  const heading = decodeHTML(beginningOf(text(title) || messageFormat({ msg }).text));
  return (
    <Opening
      className="fold-app-body"
      onClick={(event) => {
        // Clicks that `isForOther` claims are left alone here; the heading's button calls `open`
        // by itself.
        if (!isForOther(event)) open(attachment);
      }}
    >
      {text(image) && <LazyImage key={text(image)} ref={picture} fid={text(image)} hasLazyLoad />}
      <button
        type="button"
        title={getText('sessionPage.foldedApp.details', '查看《$0》详情', [heading])}
        onClick={() => open(attachment)}
      >
        {heading}
      </button>
    </Opening>
  );
}

interface AppProps extends Pick<NewsProps, 'picture'> {
  app: SessionRecord;
  remove(): void;
}

const App = observer(function App({ app, picture, remove }: AppProps) {
  const { id, title, type, avatar, avatarUrl, updateTime, msg } = app;
  const name = title || getText('sessionPage.error.appInfo', '信息加载失败');
  // In seconds, hence the factor of 1000 below. With 0 no time is shown, rather than the start of
  // 1970.
  const time = number(updateTime);
  return (
    <article data-id={id}>
      <button
        type="button"
        className="fold-app-head"
        title={getText('sessionPage.foldedApp.open', '打开“$0”会话', [name])}
        onClick={() => void store.action.session.setCurrent(id)}
      >
        <UserAvatar uid={id} name={name} type={type} avatar={avatar} url={avatarUrl} />
        <span className="one-line">{name}</span>
        {time > 0 && <time>{dateFormat(time * 1000)}</time>}
      </button>
      <ToolButton
        icon="iconguanbibiaoqian"
        title={getText('sessionPage.foldedApp.remove', '移除会话')}
        onClick={remove}
      />
      {msg && (
        <Guard of={msg}>
          <News msg={msg} picture={picture} />
        </Guard>
      )}
    </article>
  );
});

/** The apps that have no row of their own, with the latest of each. */
export const FoldAppsPanel = observer(function FoldAppsPanel() {
  // One object for the life of the panel. Its `box` and `items` are plain fields, so filling them
  // from refs causes no new render.
  const seen = useSeen();
  const apps = store.computed.session.foldAppSessions;

  function remove(id: string): void {
    void store.action.session.deleteSession(id);
    // `apps` is the list of the last render and still counts the app being removed: a length of 1
    // means that the panel is now empty and has to be left.
    if (apps.length <= 1) void store.action.session.setCurrent(NONE);
  }
  return (
    <div className="fold-apps">
      <header className="im-content-head">
        <div className="uname">{getFoldConf().title}</div>
      </header>
      <div
        className="fold-apps-list"
        ref={(box) => {
          seen.box = box;
        }}
        onScroll={seen.checkSoon}
      >
        {apps.map((app) => (
          <App
            key={app.id}
            app={app}
            picture={(item) => {
              // The ref is a new function on each render of the panel, so a handle may be taken
              // out and put in again. That doesn't load its picture twice, since `Seen` remembers
              // the handles it has started and not the ids.
              if (!item) return;
              seen.items.set(app.id, item);
              // Takes the handle out with its image, so that the check for what is in view doesn't
              // meet pictures that are gone.
              return () => {
                seen.items.delete(app.id);
              };
            }}
            remove={() => remove(app.id)}
          />
        ))}
      </div>
    </div>
  );
});
