/*
 * Puts the small form widgets next to each other in the states they can be given, and below them a
 * tabbed list that grows as it is scrolled. The default export holds a Chinese and an English
 * title and a Show component. Show hands its `words` function on to List, so that labels and rows
 * are picked in the same way. List alone keeps state here: its row count, which goes up when the
 * scroll area asks for more.
 */
import { useState } from 'react';
import type { Specimen, SpecimenProps } from '../../../../gallery/entry';
import { AppCheckbox } from '../app-checkbox';
import { IScroll } from '../i-scroll';
import { PanelTooltip } from '../panel-tooltip';
import { SwitchButton } from '../switch-button';
import { Tabs } from './index';

/**
 * The count goes 12, 24, 36. With 36 it is over 30, so `noReuest` turns true after the second
 * load.
 */
function List({ words }: SpecimenProps) {
  const [count, setCount] = useState(12);
  return (
    <IScroll
      style={{ height: 120 }}
      showFooter
      noReuest={count > 30}
      onScrollToBottom={async () => {
        // The promise stays open for a second, which gives the footer a loading state to show.
        await new Promise((done) => setTimeout(done, 1000));
        // `count` belongs to the render that made this handler: two overlapping calls would both
        // set the same number and add 12 rows once.
        setCount(count + 12);
      }}
    >
      {Array.from({ length: count }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows are nothing but their numbers
        <p key={index}>{words(`第${index + 1}位`, `Person ${index + 1}`)}</p>
      ))}
    </IScroll>
  );
}

export default {
  title: ['标签、开关、复选框、列表、提示', 'Tabs, switch, check box, list, hint'],
  Show: ({ words }) => (
    <>
      <div className="row">
        <AppCheckbox defaultChecked>{words('启用新消息提示音', 'Play a sound')}</AppCheckbox>
        <AppCheckbox>{words('折叠长消息', 'Fold long messages')}</AppCheckbox>
        <AppCheckbox disabled checked>
          {words('不可用', 'Disabled')}
        </AppCheckbox>
        <AppCheckbox disabled>{words('不可用', 'Disabled')}</AppCheckbox>
      </div>
      <div className="row">
        <SwitchButton title="on" defaultChecked />
        <SwitchButton title="off" />
        <SwitchButton
          defaultChecked
          checkedChildren={words('开', 'On')}
          unCheckedChildren={words('关', 'Off')}
        />
        <SwitchButton title="disabled" disabled />
        <SwitchButton title="disabled, on" disabled checked />
        <PanelTooltip title={words('截图 (Ctrl+Alt+X)', 'Screenshot (Ctrl+Alt+X)')}>
          <span>{words('提示', 'Hint')}</span>
        </PanelTooltip>
      </div>
      <div style={{ width: '100%' }}>
        <Tabs>
          <Tabs.TabPane title={words('未读 (3)', 'Unread (3)')}>
            <List words={words} />
          </Tabs.TabPane>
          <Tabs.TabPane title={words('已读 (9)', 'Read (9)')}>
            {words('没有人', 'Nobody')}
          </Tabs.TabPane>
        </Tabs>
      </div>
    </>
  ),
} satisfies Specimen;
