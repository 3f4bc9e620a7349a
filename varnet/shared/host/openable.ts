import { getFileExt } from '../shared-utils';

/**
 * Kinds of files that nobody opens a program with. Missing on purpose: what can bring a script or macros of
 * its own, as web pages, SVG pictures and the Office formats that end in "m".
 */
const OPENABLE = new Set(
  [
    'doc docx dot dotx rtf odt wps wpt pdf ofd pages',
    'xls xlsx xlt xltx ods et ett csv numbers',
    'ppt pptx pps ppsx pot potx odp dps dpt key vsd vsdx mpp',
    'jpg jpeg jfif png gif bmp webp tif tiff heic heif avif psd',
    'mp4 m4v mov avi mkv wmv flv webm mpg mpeg 3gp mp3 m4a wav aac flac ogg wma amr',
    'txt md log json',
    'dwg dxf dwf dwt step stp iges igs stl 3dm 3mf skp sldprt sldasm slddrw ipt iam idw prt',
    'catpart catproduct catdrawing x_t x_b jt rvt rfa ifc',
    'zip rar 7z tar gz tgz bz2 xz',
  ].flatMap((kinds) => kinds.split(' ')),
);

/** Whether a file may open though nobody has seen its name: apps fetch some without a question. */
export const mayOpen = (path: string): boolean => OPENABLE.has(getFileExt(path) ?? '');
