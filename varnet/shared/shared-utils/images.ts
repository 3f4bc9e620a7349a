export interface Size {
  width: number;
  height: number;
}

const RELEASE_AFTER_MS = 200;

export function loadImage(address: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    image.onload = () => resolve(image);
    image.onerror = reject;
    image.src = address;
  });
}

/** The size of a picture once it has loaded. */
export async function getImg(address: string): Promise<Size> {
  const { width, height } = await loadImage(address);
  return { width, height };
}

/**
 * Where to draw the logo of one of the organisation's apps from. Drawings are refused as pictures, since a colleague's
 * could stop the page for minutes: a logo comes as a file. Never for what people or their messages name.
 */
export async function loadLogo(address: string): Promise<string> {
  try {
    await getImg(address);
    return address;
  } catch (error) {
    const file = await (await fetch(address)).blob();
    if (!file.type.includes('svg')) throw error;
    const local = URL.createObjectURL(file);
    await getImg(local);
    return local;
  }
}

/** Size of a local picture, and an address that shows it for a moment. */
export async function getImgFileInfo(file: Blob): Promise<Partial<Size> & { blobUrl?: string }> {
  try {
    const blobUrl = URL.createObjectURL(file);
    const size = await getImg(blobUrl).catch(() => null);
    setTimeout(() => URL.revokeObjectURL(blobUrl), RELEASE_AFTER_MS);
    return size ? { ...size, blobUrl } : { width: 0, height: 0 };
  } catch {
    return {};
  }
}

/** Fits a picture into a box. A minimum then raises its side alone. */
export function scalingImage(
  width: number,
  height: number,
  boxWidth: number,
  boxHeight: number,
  minWidth = 0,
  minHeight = 0,
): Size {
  const scale = Math.min(1, boxWidth / width, boxHeight / height);
  return {
    width: Math.max(width * scale, minWidth),
    height: Math.max(height * scale, minHeight),
  };
}

/** A colour written as three or six hexadecimal digits, for a style. */
export function getColor(color: string): string {
  if (/^[\da-f]{3}$/i.test(color)) return `#${color.replace(/./g, '$&$&')}`;
  return /^[\da-f]{6}$/i.test(color) ? `#${color}` : color;
}
