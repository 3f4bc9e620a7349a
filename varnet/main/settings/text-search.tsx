/*
 * Draws the settings for the search offered on selected text: two switches and two text fields,
 * which read from and write to searchConf in the main store. A switch writes its choice at once. A
 * field first writes what is typed to a buffer key in the same searchConf; when it is left, the
 * trimmed text moves to the real key if FIELDS finds it valid, and is otherwise dropped with a
 * toast.
 */
import { Input } from 'component-kit';
import { observer } from 'mobx-react';
import { type ReactNode, useId } from 'react';
import { getText } from '../../shared/lang';
import { Radio } from '../../shared/widgets/radio';
import { toast } from '../../shared/widgets/toast';
import { isLeft } from '../../shared/widgets/use-saved-text';
import { store } from '../store';
import { Section } from './section';

const ERROR_SECONDS = 5;
/**
 * Bound at the start only, so more may follow {keyword}. Without a g flag, test() keeps no
 * position between calls.
 */
const SEARCH_ADDRESS = /^https?:\/\/.*\{keyword\}/;

/** What is typed lies in a buffer of its own, and counts once the field is left. */
const FIELDS = {
  outerName: {
    buffer: 'onameTmp',
    isValid: (name: string) => name !== '',
    // A function, so the text is looked up when the error is shown and not once when the module
    // loads.
    error: () => getText('settings.search.noName', '“搜索引擎名称”不可以为空。'),
  },
  outerUrl: {
    buffer: 'ourlTmp',
    isValid: (address: string) => SEARCH_ADDRESS.test(address),
    error: () =>
      getText('settings.search.badAddress', '“搜索引擎URL”必须是包含“{keyword}”的网址。'),
  },
} as const;

interface RowProps {
  label: string;
  children: (labelId: string) => ReactNode;
}

/**
 * Names a control by its label. The child is a function because the id exists only once useId has
 * run here.
 */
function Row({ label, children }: RowProps) {
  const id = useId();
  return (
    <>
      <span id={id}>{label}</span>
      {children(id)}
    </>
  );
}

interface SwitchProps {
  label: string;
  field: 'outerEnabled' | 'innerEnabled';
}

const Switch = observer(function Switch({ label, field }: SwitchProps) {
  // Read while the observer renders: the function below runs inside Row, which is no observer.
  const isOn = store.state.mainInfo.searchConf[field];
  return (
    <Row label={label}>
      {(id) => (
        <div className="settings-choices" role="radiogroup" aria-labelledby={id}>
          {[true, false].map((value) => (
            <Radio
              key={String(value)}
              name={field}
              checked={isOn === value}
              onChange={() => store.action.mainInfo.setSearchConf({ [field]: value })}
            >
              {value ? getText('settings.on', '开启') : getText('settings.off', '关闭')}
            </Radio>
          ))}
        </div>
      )}
    </Row>
  );
});

interface FieldProps {
  label: string;
  field: keyof typeof FIELDS;
  placeholder?: string;
}

const Field = observer(function Field({ label, field, placeholder }: FieldProps) {
  const { buffer, isValid, error } = FIELDS[field];
  const conf = store.state.mainInfo.searchConf;
  const { setSearchConf } = store.action.mainInfo;
  const leave = () => {
    const typed = conf[buffer]?.trim();
    // Undefined means nothing was typed, so merely passing through a field neither saves nor
    // complains. An emptied field holds '' and goes on to the check.
    if (typed === undefined) return;
    const isTaken = isValid(typed);
    // Clearing the buffer makes the input fall back to the saved value. ' abc ' typed as a name is
    // saved as 'abc'; for '   ' isTaken is false, spreading it adds nothing, and the old name
    // shows again.
    setSearchConf({ [buffer]: undefined, ...(isTaken && { [field]: typed }) });
    if (!isTaken) toast.error({ content: error(), duration: ERROR_SECONDS });
  };
  return (
    <Row label={label}>
      {(id) => (
        <Input
          aria-labelledby={id}
          placeholder={placeholder}
          value={conf[buffer] ?? conf[field]}
          onChange={({ target }) => setSearchConf({ [buffer]: target.value })}
          onBlur={({ target }) => isLeft(target) && leave()}
          data-saved-when-left
        />
      )}
    </Row>
  );
});

/** What the menu over a selected text offers. */
export const TextSearch = observer(function TextSearch() {
  const { resetSearchConf } = store.action.mainInfo;
  return (
    <Section
      title={getText('settings.search.title', '消息选词后右键搜索')}
      link={{ text: getText('settings.restore', '恢复默认'), onClick: resetSearchConf }}
    >
      <div className="settings-fields">
        <Switch label={getText('settings.search.outer', '外部搜索引擎')} field="outerEnabled" />
        <Field label={getText('settings.search.name', '搜索引擎名称')} field="outerName" />
        <Field
          label={getText('settings.search.address', '搜索引擎URL')}
          field="outerUrl"
          placeholder={getText(
            'settings.search.addressHint',
            '搜索引擎URL，其中的“{keyword}”是必须的',
          )}
        />
        <Switch label={getText('settings.search.inner', 'Pellin内部搜索')} field="innerEnabled" />
      </div>
    </Section>
  );
});
