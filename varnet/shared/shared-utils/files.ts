export const isImgFile = (name = ''): boolean =>
  /\.(jpe?g|png|gif|bmp|tiff)$/.test(name.toLowerCase());

/** The extension in small letters, or nothing. */
export function getFileExt(name = ''): string | undefined {
  const dot = name.lastIndexOf('.');
  return dot < 0 ? undefined : name.slice(dot + 1).toLowerCase() || undefined;
}
