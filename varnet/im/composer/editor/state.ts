/*
 * Holds the quote, the edited message and the text set aside for one editor. Changes go through
 * set in one MobX action, so reactions run after the last field is written.
 */
import { runInAction } from 'mobx';
import { guardState } from '../../../shared/state';
import type { QuoteDraft } from '../../../shared/types';
import type { ModifyInfo, Written } from './api';

interface Fields {
  quote: QuoteDraft | null;
  modifyInfo: ModifyInfo | null;
  aside: Written | null;
  draftReading: boolean;
}

/** What an editor shows beside its text. */
export class EditorState implements Fields {
  quote: QuoteDraft | null = null;
  modifyInfo: ModifyInfo | null = null;
  aside: Written | null = null;
  /**
   * True from the start: until somebody sets it to false, setQuote returns without doing anything.
   */
  draftReading = true;

  constructor() {
    guardState(this);
  }

  set(fields: Partial<Fields>): void {
    runInAction(() => Object.assign(this, fields));
  }
}
