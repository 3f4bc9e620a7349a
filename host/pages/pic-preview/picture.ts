import { type FitMode, fitted, type Size, scaled, swapped } from './geometry';

const GLIDE: KeyframeAnimationOptions = { duration: 200, easing: 'cubic-bezier(0.2, 0, 0, 1)' };

const isCalm = matchMedia('(prefers-reduced-motion: reduce)');

interface Point {
  x: number;
  y: number;
}

/** The picture in its area, which scrolls when the picture is larger. */
export class Picture {
  readonly #area: HTMLElement;
  /** Takes the room that the turned picture needs. */
  readonly #box: HTMLElement;
  #image?: HTMLImageElement;
  #size: Size = { width: 0, height: 0 };
  /** In degrees; it accumulates, so that the picture always turns the short way. */
  #angle = 0;
  #flips = { x: 1, y: 1 };
  /** How the picture follows the area's size; nothing once the user has given it a size. */
  #mode?: FitMode;

  constructor(area: HTMLElement, box: HTMLElement) {
    this.#area = area;
    this.#box = box;
    area.addEventListener('pointerdown', (event) => this.#drag(event));
    new ResizeObserver(() => {
      if (this.#mode !== undefined) this.fit(this.#mode);
      else this.#noteRoom();
    }).observe(area);
  }

  /** Shows a loaded picture, as it is; or none. */
  show(image?: HTMLImageElement): void {
    this.#image = image;
    this.#angle = 0;
    this.#flips = { x: 1, y: 1 };
    this.#resize({ width: 0, height: 0 });
    this.#box.replaceChildren(...(image ? [image] : []));
    if (!image) return;
    image.draggable = false;
    this.fit('init');
  }

  /** Undoes all turns, flips and zooms. */
  showAnew(): void {
    this.show(this.#image);
  }

  fit(mode: FitMode): void {
    if (!this.#image) return;
    this.#mode = mode;
    const area = { width: this.#area.clientWidth, height: this.#area.clientHeight };
    const size = fitted(this.#seen(this.#naturalSize()), area, mode);
    this.#resize(this.#seen(size));
  }

  /** Keeps the point of the picture under the pointer, or in the middle, where it is. */
  zoom(factor: number, focus: Point = this.#middle()): void {
    const before = this.#box.getBoundingClientRect();
    this.#mode = undefined;
    this.#resize(scaled(this.#size, factor));
    const after = this.#box.getBoundingClientRect();
    this.#area.scrollBy(
      after.x - focus.x + (focus.x - before.x) * factor,
      after.y - focus.y + (focus.y - before.y) * factor,
    );
  }

  /** A picture that is larger than the area shows its beginning. */
  showNaturalSize(): void {
    this.#mode = undefined;
    this.#resize(this.#naturalSize());
    this.#area.scrollTo(0, 0);
  }

  turn(degrees: number): void {
    this.#angle += degrees;
    this.#resize(this.#size);
  }

  /** Swaps left and right, or top and bottom, as the eye sees them. */
  flip(axis: 'x' | 'y'): void {
    const own = this.#isSideways() ? ({ x: 'y', y: 'x' } as const)[axis] : axis;
    this.#flips[own] *= -1;
    this.#resize(this.#size);
  }

  /** Lets the picture glide from its place, size and turn into those that the action gives it. */
  glide(act: () => void): void {
    const before = this.#pose();
    act();
    const after = this.#pose();
    if (isCalm.matches || !before.width || !after.width) return;
    const ratio = before.width / after.width;
    this.#image?.animate(
      {
        translate: [`${before.x - after.x}px ${before.y - after.y}px`, '0px 0px'],
        rotate: [`${before.angle}deg`, `${after.angle}deg`],
        scale: [
          `${before.flips.x * ratio} ${before.flips.y * ratio}`,
          `${after.flips.x} ${after.flips.y}`,
        ],
      },
      GLIDE,
    );
  }

  #pose() {
    const { x, y, width, height } = this.#box.getBoundingClientRect();
    return {
      x: x + width / 2,
      y: y + height / 2,
      width: this.#size.width,
      angle: this.#angle,
      flips: { ...this.#flips },
    };
  }

  #middle(): Point {
    const { x, y, width, height } = this.#area.getBoundingClientRect();
    return { x: x + width / 2, y: y + height / 2 };
  }

  #isSideways(): boolean {
    return (this.#angle / 90) % 2 !== 0;
  }

  /** From the picture's own size to the one that the eye sees, and back. */
  #seen(size: Size): Size {
    return this.#isSideways() ? swapped(size) : size;
  }

  /** Vector pictures may have no natural size: then the size on the page counts. */
  #naturalSize(): Size {
    const {
      naturalWidth = 0,
      naturalHeight = 0,
      offsetWidth = 0,
      offsetHeight = 0,
    } = this.#image ?? {};
    return { width: naturalWidth || offsetWidth, height: naturalHeight || offsetHeight };
  }

  #resize(size: Size): void {
    this.#size = size;
    setSize(this.#box, this.#seen(size));
    if (this.#image) {
      setSize(this.#image, size);
      this.#image.style.rotate = `${this.#angle}deg`;
      this.#image.style.scale = `${this.#flips.x} ${this.#flips.y}`;
    }
    this.#noteRoom();
  }

  #noteRoom(): void {
    this.#area.classList.toggle('can-drag', this.#canDrag());
  }

  #canDrag(): boolean {
    const { width, height } = this.#seen(this.#size);
    const isLarger = width > this.#area.clientWidth || height > this.#area.clientHeight;
    return this.#image !== undefined && isLarger;
  }

  #drag({ button, target, pointerId, clientX, clientY }: PointerEvent): void {
    if (button === 2 || target !== this.#image || !this.#canDrag()) return;
    const area = this.#area;
    const from = { x: area.scrollLeft + clientX, y: area.scrollTop + clientY };
    const move = (event: PointerEvent) =>
      area.scrollTo(from.x - event.clientX, from.y - event.clientY);
    area.setPointerCapture(pointerId);
    area.addEventListener('pointermove', move);
    area.addEventListener(
      'lostpointercapture',
      () => area.removeEventListener('pointermove', move),
      { once: true },
    );
  }
}

function setSize({ style }: HTMLElement, { width, height }: Size): void {
  style.width = `${width}px`;
  style.height = `${height}px`;
}
