import type { ScreenSource } from '../../../channel';
import type { Send } from '../../requester';
import { captureSource } from './capture';
import { openDialog } from './dialog';
import { pickerWords } from './words';

const REPEATED = 'Please do not repeat the operation!';

/** The same text as in a browser whose user has refused, since the screens recognise it by that. */
const denied = (): Error =>
  Object.assign(new Error('NotAllowedError: Permission denied'), { name: '' });

/**
 * The runtime has no dialog of its own for choosing what to share: this one answers the page's request
 * for a screen capture. Pages without media devices, as one that failed to load, do without.
 */
export function installScreenPicker(send: Send): void {
  const devices: MediaDevices | undefined = navigator.mediaDevices;
  if (!devices) return;

  /** True and false say whether icons are wanted. */
  function getDesktopCapturerSources(options?: unknown): Promise<unknown> {
    const listing = typeof options === 'boolean' ? { fetchWindowIcons: options } : options;
    const disableNtvAddon = window._wvq_disable_gdcs_addon;
    return send(
      'getDesktopCapturerSources',
      disableNtvAddon === undefined ? listing : Object.assign({}, listing, { disableNtvAddon }),
    );
  }

  async function selectedMinimizeWindowById(sourceId?: string): Promise<unknown> {
    return sourceId ? send('selectedMinimizeWindowById', { sourceId }) : undefined;
  }

  let isOpen = false;

  async function getDisplayMedia(constraints?: DisplayMediaStreamOptions): Promise<MediaStream> {
    if (isOpen) throw new Error(REPEATED);
    isOpen = true;
    let close: (() => void) | undefined;
    const capture = async ({ id, minimized }: ScreenSource, failure?: Error) => {
      if (minimized) await selectedMinimizeWindowById(id);
      const stream = await captureSource(id, constraints);
      const gone = new Error(`Source with id ${id} does not exist.`);
      if (!isOpen) stopTracks(stream);
      else if (stream) window.getDisplayMediaResolve?.(stream);
      else window.getDisplayMediaReject?.(failure ?? gone);
    };
    try {
      return await new Promise<MediaStream>((resolve, reject) => {
        window.getDisplayMediaResolve = resolve;
        window.getDisplayMediaReject = (reason = denied()) => reject(reason);
        const open = ([found, language]: unknown[]) => {
          // The meeting may have ended meanwhile, which takes the request back.
          if (!isOpen) return;
          const sources: ScreenSource[] = Array.isArray(found) ? found : [];
          const cancel = () => window.getDisplayMediaReject?.();
          const [only] = sources;
          // If the engine lists a single source without a picture, it asks the user in a dialog of
          // its own, where he may refuse.
          if (only?.thumbnail.empty && sources.length === 1) void capture(only, denied());
          else close = openDialog(sources, pickerWords(language), capture, cancel);
        };
        Promise.all([getDesktopCapturerSources(), send('getLanguage')])
          .then(open)
          .catch(reject);
      });
    } finally {
      isOpen = false;
      delete window.getDisplayMediaResolve;
      delete window.getDisplayMediaReject;
      close?.();
    }
  }

  Object.assign(devices, {
    getDisplayMedia,
    getDesktopCapturerSources,
    selectedMinimizeWindowById,
  });
}

function stopTracks(stream?: MediaStream): void {
  for (const track of stream?.getTracks() ?? []) track.stop();
}
