/*
 * Draws a field for each shortcut and the switch for closing with Escape. A field is read-only:
 * its key events go to the HotkeyEditor, whose text comes back as the value, and its blur saves
 * the result. Nothing is stored while keys are still being pressed.
 */
import { observer } from 'mobx-react';
import { type KeyboardEvent, useRef } from 'react';
import zxFuns from '../../shared/host/zx-funs';
import { getText } from '../../shared/lang';
import { ToolButton } from '../../shared/widgets/tool-button';
import { store } from '../store';
import { type Hotkey, type HotkeyEditor, hotkeys } from './hotkey-editor';
import { CheckLine, Section } from './section';

/**
 * The value goes through hotKeyName2Win for display only; the editor keeps its own names for the
 * keys.
 */
const HotkeyField = observer(function HotkeyField(props: { hotkey: Hotkey; editor: HotkeyEditor }) {
  const { hotkey, editor } = props;
  const { name, title, standard } = hotkey;
  const input = useRef<HTMLInputElement>(null);
  const clearTitle = getText('settings.hotkeys.clear', '清除并重新设置快捷键');

  // Shared by keydown and keyup, so that both skip and swallow the same keys and the editor sees
  // matching pairs.
  const take = (event: KeyboardEvent, change: (keyCode: number) => void) => {
    // No shortcut holds it, and it leads out of the field.
    if (event.key === 'Tab') return;
    // The field is asking for the keys themselves, so neither the browser nor a handler further up
    // may act on them.
    event.preventDefault();
    event.stopPropagation();
    change(event.keyCode);
  };
  return (
    <div className="settings-row settings-hotkey">
      <span>{title}</span>
      <span className="field">
        <input
          ref={input}
          readOnly
          value={zxFuns.hotKeyName2Win(editor.textOf(name))}
          aria-label={title}
          placeholder={getText('settings.hotkeys.placeholder', '键盘按下要设置的快捷键组合')}
          onKeyDown={(event) => take(event, (keyCode) => editor.press(name, keyCode))}
          onKeyUp={(event) => take(event, (keyCode) => editor.release(name, keyCode))}
          onBlur={() => void editor.leave(hotkey)}
        />
        <ToolButton
          icon="iconqingchusousuowenzi"
          title={clearTitle}
          onClick={() => {
            // Clearing saves nothing by itself. With the focus back in the field, the next keys
            // land there, and its blur runs leave(), which stores the empty text if nothing else
            // was pressed.
            editor.clear(name);
            input.current?.focus();
          }}
        />
      </span>
      {standard && (
        <button
          type="button"
          className="panel-link-default"
          onClick={() => void editor.restore(hotkey)}
        >
          {getText('settings.restore', '恢复默认')}
        </button>
      )}
    </div>
  );
});

/**
 * The editor comes from the parent and is shared by the fields, so what they hold outlives this
 * section.
 */
export const Hotkeys = observer(function Hotkeys({ editor }: { editor: HotkeyEditor }) {
  return (
    <Section title={getText('settings.hotkeys.title', '快捷键')}>
      {hotkeys().map((hotkey) => (
        <HotkeyField key={hotkey.name} hotkey={hotkey} editor={editor} />
      ))}
      <CheckLine
        checked={store.state.mainInfo.escCloseMainWin}
        onClick={store.action.mainInfo.setEscCloseMainWin}
      >
        {getText('settings.hotkeys.esc', '按下 ESC 键快速关闭主面板')}
      </CheckLine>
    </Section>
  );
});
