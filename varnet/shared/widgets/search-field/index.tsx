/*
 * Draws a search box whose text belongs to its owner: typing goes through `useTyped`, and the
 * clear button, there only while `value` has text, reports an empty value to the same `onChange`.
 * While `isBusy`, a loading image takes the place of the icon.
 */
import { emptyField } from 'component-kit/kept-focus';
import { useTyped } from 'component-kit/use-typed';
import { getText } from '../../lang';
import { SvgIcon } from '../svg-icon';
import { loadingImage } from '../toast';
import { ToolButton } from '../tool-button';

interface SearchFieldProps {
  value: string;
  placeholder: string;
  /** A search is under way. */
  isBusy?: boolean;
  onChange(value: string): void;
}

/** Where one types what to look for. */
export function SearchField({ value, placeholder, isBusy, onChange }: SearchFieldProps) {
  const clear = getText('searchField.clear', '清空');
  // Spread before the input's other attributes, so those win where names coincide.
  const typed = useTyped(value, onChange);
  return (
    <label className="search-field">
      {isBusy ? <img className="icon" src={loadingImage} alt="" /> : <SvgIcon type="iconsousuo" />}
      <input {...typed} placeholder={placeholder} aria-label={placeholder} spellCheck={false} />
      {value && (
        <ToolButton
          icon="iconqingchusousuowenzi"
          title={clear}
          onClick={(event) => emptyField(event, () => onChange(''))}
        />
      )}
    </label>
  );
}
