/*
 * Lists the screens and windows that a page can share, and brings a chosen window up for capture.
 * A request is first completed with defaults, then the add-on is asked for windows, and the system
 * lists windows only if the add-on gave none. Both lists end in the same plain shape, with
 * pictures as data URLs, and a list that fails counts as empty.
 */
import { desktopCapturer, type NativeImage, nativeImage, type Size } from 'electron';
import type { ScreenSource, SourceImage } from '../../channel';
import { getWindowSources, selectedWindowById } from '../screenshare';
import { fields, list, text } from '../util/read';
import { operations, type Sent } from './operations';
import { onWindow } from './window-of';

const THUMBNAIL = 150;
const ICON = { width: 40, height: 40 };
/** After this time, a restored window is in front. */
const RESTORED_MS = 300;

type Kind = 'screen' | 'window';

interface Listing {
  types: Kind[];
  thumbnailSize: Size;
  fetchWindowIcons: boolean;
}

/** What a page can share: the system's own list, completed by the native add-on. */
export function screenSourceOperations() {
  return operations({
    async getDesktopCapturerSources(
      data: Sent<Partial<Listing> & { disableNtvAddon?: boolean }>,
    ): Promise<ScreenSource[]> {
      const listing = readListing(data);
      // The add-on has to answer first, because its result decides what the system is asked for.
      const windows = fields(data).disableNtvAddon ? [] : await listByAddOn(listing);
      // With both types wanted, one window from the add-on leaves ['screen'] for the system, while
      // an empty list leaves ['screen', 'window'].
      const types = listing.types.filter((type) => type === 'screen' || !windows.length);
      return [...(await listBySystem({ ...listing, types })), ...windows];
    },

    /**
     * Restores the chosen window, so that it can be captured, and then brings the page's own window
     * back to the front.
     */
    selectedMinimizeWindowById(data: Sent<{ sourceId?: string }>, page): false | undefined {
      const sourceId = text(fields(data).sourceId);
      if (!sourceId) return false;
      selectedWindowById(sourceId);
      // The answer goes back before this timer fires. If the page is gone by then, onWindow does
      // nothing.
      setTimeout(() => onWindow(page, (win) => win.plCustomizedShow()), RESTORED_MS);
      return undefined;
    },
  });
}

/**
 * Missing types mean both, and a size of { width: 200 } becomes 200 by 150. A width or height that
 * is no number becomes 0. Icons are fetched unless the page says exactly false.
 */
function readListing(data: unknown): Listing {
  const { types, thumbnailSize, fetchWindowIcons } = fields(data);
  const { width = THUMBNAIL, height = THUMBNAIL } = fields(thumbnailSize);
  const isMeant = (type: Kind) => !Array.isArray(types) || types.includes(type);
  return {
    types: (['screen', 'window'] as const).filter(isMeant),
    thumbnailSize: { width: Number(width) || 0, height: Number(height) || 0 },
    fetchWindowIcons: fetchWindowIcons !== false,
  };
}

async function listBySystem(listing: Listing): Promise<ScreenSource[]> {
  // With no types left the system isn't asked at all, and the result is empty.
  const found = listing.types.length ? await desktopCapturer.getSources(listing).catch(failed) : [];
  return found.map(({ id, name, thumbnail, appIcon }) => ({
    id,
    name,
    thumbnail: describe(thumbnail),
    // Only windows have an icon.
    appIcon: appIcon ? describeIcon(appIcon) : undefined,
  }));
}

/**
 * The add-on's answer is read field by field as unknown data, so a malformed entry gives empty
 * values instead of an exception.
 */
async function listByAddOn({ thumbnailSize, fetchWindowIcons }: Listing): Promise<ScreenSource[]> {
  const found = await getWindowSources(thumbnailSize, fetchWindowIcons).catch(failed);
  return list(found).map((source) => {
    const { id, name, thumbnail, appIcon, minimized, processName } = fields(source);
    return {
      id: text(id),
      name: text(name),
      thumbnail: describe(decode(thumbnail)),
      appIcon: describeIcon(decode(appIcon)),
      minimized: minimized === true,
      processName: text(processName),
    };
  });
}

/** Leaves out what couldn't be listed: the picker shows the rest. */
function failed(error: unknown): never[] {
  console.warn('Some screens or windows could not be listed:', error);
  return [];
}

/**
 * Anything but bytes becomes an empty image, which describe turns into an empty url.
 */
function decode(picture: unknown): NativeImage {
  return picture instanceof Uint8Array
    ? nativeImage.createFromBuffer(Buffer.from(picture))
    : nativeImage.createEmpty();
}

function describe(image: NativeImage): SourceImage {
  const empty = image.isEmpty();
  return { empty, url: empty ? '' : image.toDataURL() };
}

/**
 * The url keeps the size of the source picture; the icon is a second copy at 40 by 40, left
 * undefined for an empty image.
 */
function describeIcon(image: NativeImage): SourceImage {
  const icon = image.isEmpty() ? undefined : image.resize(ICON).toDataURL();
  return { ...describe(image), icon };
}
