/** How the engine calls a limit of the standard's in a request for a desktop. */
const LIMITS = { width: 'maxWidth', height: 'maxHeight', frameRate: 'maxFrameRate' } as const;

/** A stream of the screen or window; none when the engine refuses. */
export async function captureSource(
  id: string,
  { audio = false, video }: DisplayMediaStreamOptions = {},
): Promise<MediaStream | undefined> {
  const wishes = typeof video === 'object' ? video : {};
  const mandatory = {
    ...wishes,
    ...limits(wishes),
    chromeMediaSource: 'desktop',
    chromeMediaSourceId: id,
  };
  try {
    const request: object = { audio, video: { mandatory } };
    return await navigator.mediaDevices.getUserMedia(request);
  } catch (error) {
    console.error('Error getUserMedia:', error);
    return undefined;
  }
}

function limits(wishes: MediaTrackConstraints): Record<string, number> {
  const found: Record<string, number> = {};
  for (const [name, limit] of Object.entries(LIMITS)) {
    const wish = wishes[name as keyof typeof LIMITS];
    const value = typeof wish === 'object' ? (wish.max ?? wish.exact ?? wish.ideal) : wish;
    if (value) found[limit] = value;
  }
  return found;
}
