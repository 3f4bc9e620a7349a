import './video.css';
import { Modal, type ShowDom } from 'component-kit';
import { useEffect, useRef, useState } from 'react';
import { useLatest } from '../../../shared/answers/latest';
import { useReconnect } from '../../../shared/answers/use-reconnect';
import { getText } from '../../../shared/lang';
import { openDialog } from '../../../shared/widgets/dialogs/own-layer';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { findMedia, knownMedia, type MediaFile } from '../bubbles/files/use-media-address';

interface Film {
  /** Who has sent it. */
  fuid?: string;
  fid?: string;
  /** The picture that stands there before it plays. */
  posterUrl?: string;
}

/** Plays a film over the whole window. */
export function PlayVideo({ fuid, fid, posterUrl, rdom }: Film & { rdom: ShowDom }) {
  const film: MediaFile = { fuid, fid, preview: 0 };
  const [url, setUrl] = useState(() => knownMedia(film));
  const [isBroken, setBroken] = useState(false);
  /** An address that was known may have run out: the server gives a new one, once. */
  const isFresh = useRef(false);
  /**
   * Counts the server's answers, so that a film that broke off loads again, even from the same
   * address.
   */
  const [turn, setTurn] = useState(0);
  /** Seconds that were played before it broke off. */
  const place = useRef(0);
  const video = useRef<HTMLVideoElement>(null);
  const latest = useLatest();

  function ask(fromCache: boolean): void {
    isFresh.current ||= !fromCache;
    setBroken(false);
    const answer = findMedia(film, fromCache).catch(() => '');
    void latest.use(answer, (address) => {
      setUrl(address);
      setBroken(!address);
      setTurn((last) => last + 1);
    });
  }
  useReconnect(() => ask(false), isBroken);
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked when it opens
  useEffect(() => {
    if (!url) ask(true);
  }, []);

  const onError = () => {
    place.current = video.current?.currentTime || place.current;
    if (isFresh.current) setBroken(true);
    else ask(false);
  };
  const close = () => {
    video.current?.pause();
    rdom.remove();
  };
  const head = (
    <div className="video-head">
      <ToolButton icon="close" title={getText('button.close', '关闭')} onClick={close} />
    </div>
  );
  return (
    <Modal
      visible
      className="video-player"
      title={head}
      btn={null}
      rdom={rdom}
      onClickKey={(key) => {
        if (key === '-1') close();
      }}
    >
      <div className="video-stage">
        {/* biome-ignore lint/a11y/useMediaCaption: people send films as they are */}
        <video
          key={turn}
          ref={video}
          src={url || undefined}
          poster={posterUrl || undefined}
          controls
          autoPlay
          onLoadedMetadata={({ currentTarget }) => {
            currentTarget.currentTime = place.current;
          }}
          onError={onError}
        >
          {getText('browser.hint', '您的浏览器不支持此功能')}
        </video>
        {isBroken && (
          <button type="button" className="video-broken" onClick={() => ask(false)}>
            <SvgIcon type="video-gone" />
            {getText('messagePageBody.error.videoDelete', '视频异常，可能已清理')}
          </button>
        )}
      </div>
    </Modal>
  );
}

/** Opens a film in a dialog of its own, also above another film. */
export const playVideo = (film: Film): ShowDom =>
  openDialog((layer) => <PlayVideo {...film} rdom={layer} />);
