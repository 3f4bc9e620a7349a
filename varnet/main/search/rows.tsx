import { Guard } from '../../shared/widgets/guard';
import type { BucketName, SearchEntry, TabName } from '../store/search';
import { SearchResultItem } from './item';
import { peerId } from './item-lines';

interface RowsProps {
  /** What the rows have in common, for screen readers. */
  label: string;
  entries: readonly SearchEntry[];
  stateKey: BucketName;
  /**
   * The entry of the bucket whose messages these rows are; without it, each row is an entry itself.
   */
  groupIndex?: number;
  selected?: number;
  currTabKey: TabName;
}

/** Rows that the keys walk through. */
export const Rows = ({ label, entries, groupIndex, selected, ...kind }: RowsProps) => (
  <div role="listbox" aria-label={label}>
    {entries.map((entry, index) => (
      <Guard key={entry.svr_msg_id ?? entry.msgid ?? peerId(entry)} of={entry}>
        <SearchResultItem
          {...kind}
          data={entry}
          stateIndex={groupIndex ?? index}
          subIndex={groupIndex === undefined ? undefined : index}
          inSelect={index === selected}
        />
      </Guard>
    ))}
  </div>
);
