/*
 * Joins the messaging data source to the general picker.
 */
import type { SourceProps } from 'component-kit';
import { useState } from 'react';
import { table } from '../web-pc-lang';
import { SourceTree } from '../wrapper';
import { Main, type Source } from './index';
import type { Io } from './io';

export interface WebImProps extends SourceProps<Source> {
  /** The messaging client. */
  io: Io;
  isNeedExactSearch?: boolean;
  sceneName?: string;
  local?: string;
}

/** The picker fed by the messaging server. */
export function WebIm({
  io,
  isNeedExactSearch,
  sceneName: _scene,
  local: _,
  ...props
}: WebImProps) {
  // Made once and kept: a later `io` or `isNeedExactSearch` changes nothing.
  const [api] = useState(() => Main({ io, isNeedExactSearch }));
  // Runs before the tree below is drawn, which then finds the screen's texts.
  table.merge(props.lang);
  return <SourceTree {...props} api={api} />;
}
