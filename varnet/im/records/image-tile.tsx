import { useEffect, useState } from 'react';
import { useLatest } from '../../shared/answers/latest';
import { imgDefault, imgError } from '../../shared/app-config/constants';
import type { ImageContent } from '../../shared/messages';
import { getImg } from '../../shared/shared-utils';
import { findPicture, knownAddress } from '../message-view/preview/picture-address';
import type { HitProps } from './hit';

interface Wanted {
  fid: string;
  fuid: string;
  ext?: string;
}

const loads = (url: string): Promise<boolean> =>
  url
    ? getImg(url).then(
        () => true,
        () => false,
      )
    : Promise.resolve(false);

/** Where a small form of the picture lies; an address that is known may have run out. */
async function findTile({ fid, fuid, ext }: Wanted): Promise<string> {
  const known = knownAddress(fid);
  if (await loads(known)) return known;
  const isThumbnail = ext !== 'gif';
  const { url } = await findPicture({ fid, fuid, isThumbnail, fromCache: !known });
  return (await loads(url)) ? url : imgError;
}

/** A picture of an old message. The viewer reads from it whose it is, and where it stands. */
export function RecordImageTile(props: HitProps & { picture: ImageContent & { mid: string } }) {
  const { hit, session, picture } = props;
  const { mid: fid, ext, md5, size, name, width, height } = picture;
  const { from_uid: fuid, svr_msg_id } = hit;
  const [src, setSrc] = useState<string>();
  const latest = useLatest();
  useEffect(() => {
    void latest.use(
      findTile({ fid, fuid, ext }).catch(() => imgError),
      setSrc,
    );
  }, [latest, fid, fuid, ext]);
  return (
    <>
      <img
        src={src ?? imgDefault}
        alt={name ?? ''}
        draggable={false}
        data-fid={fid}
        data-mid={fid}
        data-fuid={fuid}
        data-msg-id={svr_msg_id}
        data-width={width}
        data-height={height}
        data-size={size}
        data-md5={md5}
        data-name={name}
        data-ext={ext}
        data-sid={session.id}
        data-stype={session.type}
      />
      {!src && <i className="pic-spinner" />}
    </>
  );
}
