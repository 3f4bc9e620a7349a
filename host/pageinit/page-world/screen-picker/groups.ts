import type { ScreenSource } from '../../../channel';

/** A picture of one clear pixel, for what has none. */
export const BLANK =
  'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';

export interface WindowSource extends ScreenSource {
  icon: string;
  /** Number of its application, from 1 in the order of appearance. */
  group: number;
}

export const isScreen = ({ id }: ScreenSource): boolean => id.split(':', 1)[0] === 'screen';

/** Gives each window its application's icon, by which windows belong together. */
export function grouped(windows: ScreenSource[]): WindowSource[] {
  const icons = new Map<string, string>();
  const groups: string[] = [];
  return windows.map((source) => {
    const { processName = '', appIcon } = source;
    const icon = icons.get(processName) ?? (appIcon?.icon || BLANK);
    if (processName) icons.set(processName, icon);
    const key = `${processName}\n${icon}`;
    if (!groups.includes(key)) groups.push(key);
    return { ...source, icon, group: groups.indexOf(key) + 1 };
  });
}
