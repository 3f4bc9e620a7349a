/**
 * Runs in the main frame before the page's own code, from its source text. The engine lends a screen by
 * its id to extensions alone. A user chooses in the engine's own dialog instead; where nobody sees one,
 * the stream is drawn.
 */
export function lendScreens(isDrawn: boolean): void {
  const devices: MediaDevices | undefined = navigator.mediaDevices;
  if (!devices) return;
  const { getUserMedia, getDisplayMedia } = MediaDevices.prototype;

  function draw(id: string): MediaStream {
    const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 360 });
    const context = canvas.getContext('2d');
    const timer = setInterval(() => {
      context?.clearRect(0, 0, canvas.width, canvas.height);
      context?.fillText(`${id} ${new Date().toLocaleTimeString()}`, 20, 40);
    }, 200);
    const stream = canvas.captureStream();
    const [track] = stream.getVideoTracks();
    const stop = track?.stop.bind(track);
    if (track) {
      track.stop = () => {
        clearInterval(timer);
        stop?.();
      };
    }
    return stream;
  }

  devices.getUserMedia = async (constraints) => {
    const { audio, video } = Object(constraints);
    const { chromeMediaSource, chromeMediaSourceId } = Object(Object(video).mandatory);
    if (chromeMediaSource !== 'desktop') return getUserMedia.call(devices, constraints);
    return isDrawn
      ? draw(chromeMediaSourceId)
      : getDisplayMedia.call(devices, { audio, video: { displaySurface: 'monitor' } });
  };
}
