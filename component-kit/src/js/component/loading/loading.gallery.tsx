/*
 * Shows the spinner in its sizes, over content, switched off beside its content, and over the
 * whole window. All but the last are drawn in place; the last exists only between a click and its
 * timer.
 */
import type { Specimen } from '../../../../../gallery/entry';
import { Button } from '../button';
import { Input } from '../input';
import { Loading } from './index';

export default {
  title: ['加载中', 'Loading'],
  Show: ({ words }) => (
    <>
      <div className="row" style={{ height: 80, flexWrap: 'nowrap' }}>
        <Loading size="small" />
        <Loading tip={words('连接中...', 'Connecting...')} />
        <Loading size="large" />
      </div>
      <div style={{ width: '100%', height: 120 }}>
        <Loading tip={words('加载中', 'Loading')}>
          <Input aria-label="name" defaultValue={words('桌面端项目组', 'Desktop project')} />
          <p>{words('退出后不再接收此群的消息。', 'You will get no more messages from it.')}</p>
          <Button>{words('取消', 'Cancel')}</Button>
        </Loading>
      </div>
      <div style={{ height: 24 }}>
        <Loading visible={false}>{words('已加载', 'Loaded')}</Loading>
      </div>
      <Button
        onClick={() => {
          // The host is kept in the handler's closure, so the timer removes exactly the one this
          // click opened, even if another click follows within the second.
          const host = Loading.show();
          setTimeout(() => host.remove(), 1000);
        }}
      >
        {words('忙一秒钟', 'Be busy for a second')}
      </Button>
    </>
  ),
} satisfies Specimen;
