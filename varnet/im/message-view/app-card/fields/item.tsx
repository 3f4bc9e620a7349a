import { text } from '../../../../shared/values/read';
import { type FieldProps, TwoLines } from './field';

interface ItemProps extends Pick<FieldProps, 'aside' | 'main'> {
  showLong: boolean;
}

/** Something that the card only tells. Two of them share a line. */
export const AppCardItem = ({ aside, main, showLong }: ItemProps) => (
  <div className={showLong ? 'card-item show-long' : 'card-item'}>
    <small>
      <TwoLines>{aside}</TwoLines>
    </small>
    <TwoLines>{text(main.main.text)}</TwoLines>
  </div>
);
