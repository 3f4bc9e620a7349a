import './records.css';
import { Modal } from 'component-kit';
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { useEffect, useRef, useState } from 'react';
import { getText } from '../../shared/lang';
import type { SessionRecord } from '../../shared/types';
import { SearchField } from '../../shared/widgets/search-field';
import { Tabs } from '../../shared/widgets/tabs';
import { Days } from './days';
import { Results } from './results';
import { RecordSearch } from './search';
import { Senders } from './senders';
import { typeFilters } from './types';

interface ChatRecordProps {
  visible: boolean;
  /** The conversation. */
  session: Readonly<SessionRecord>;
  close(): void;
}

const MASK = '-2';

/** Searches what was written in a conversation. */
export const ChatRecord = observer(function ChatRecord(props: ChatRecordProps) {
  const { visible, session, close } = props;
  const { id, type, title } = session;
  const isGroup = type === ondrel.CONVERSATION_TYPE_GROUP;
  const results = useRef<HTMLDivElement>(null);
  const [conversation] = useState({ id, type });
  const [search] = useState(
    () => new RecordSearch(conversation, () => results.current?.scrollTo({ top: 0 })),
  );
  useEffect(() => {
    search.search();
    return () => search.stop();
  }, [search]);
  const filters = typeFilters(isGroup);
  return (
    <Modal
      visible={visible}
      className="chatrecord-container"
      title={getText('records.title', '$0的聊天记录', [title])}
      btn={null}
      maskClosable={false}
      onClickKey={(key) => {
        if (key !== MASK) close();
        return false;
      }}
    >
      <SearchField
        value={search.keyword}
        isBusy={search.loading}
        placeholder={getText('records.search', '搜索')}
        onChange={(keyword) => search.setKeyword(keyword)}
      />
      <div className="record-main">
        <Tabs callback={(place) => search.setMsgType(filters[place - 1]?.value ?? null)}>
          {filters.map(({ title: name, value }) => (
            <Tabs.TabPane key={name} title={name}>
              {value === search.msgType && (
                <Results search={search} session={conversation} box={results} />
              )}
            </Tabs.TabPane>
          ))}
        </Tabs>
      </div>
      <aside className="record-filters">
        <h3>{getText('records.filters', '添加筛选条件')}</h3>
        <Senders search={search} session={conversation} />
        <Days search={search} />
      </aside>
    </Modal>
  );
});
