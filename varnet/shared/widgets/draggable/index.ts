/** Pixels before a press on the handle is more than a click on something inside it. */
const CLICK_REACH = 3;

interface Spot {
  top: number;
  left: number;
}

interface Size {
  width: number;
  height: number;
}

/** Keeps a moved window on the page. One that is too large shows its top, and its right end. */
function keepOnPage(wanted: Spot, area: Size, page: Size): Spot {
  return {
    top: Math.max(Math.min(wanted.top, page.height - area.height), 0),
    left: Math.min(Math.max(wanted.left, 0), page.width - area.width),
  };
}

/** Lets the user move an element by its title bar. */
export class Draggable {
  #handle: HTMLElement | undefined;
  #area: HTMLElement | undefined;
  #start?: { x: number; y: number; top: number; left: number };
  #sizes?: ResizeObserver;

  constructor(handle: HTMLElement, area: HTMLElement = handle) {
    this.#handle = handle;
    this.#area = area;
    if (area.offsetTop < 0) {
      area.style.top = '0';
      area.style.marginTop = '0';
    }
    handle.addEventListener('pointerdown', this.#press);
  }

  destroy(): void {
    this.#release();
    this.#sizes?.disconnect();
    window.removeEventListener('resize', this.#stay);
    this.#handle?.removeEventListener('pointerdown', this.#press);
    this.#handle = undefined;
    this.#area = undefined;
  }

  readonly #press = (event: PointerEvent): void => {
    if (!this.#area) return;
    const { offsetTop: top, offsetLeft: left } = this.#area;
    this.#start = { x: event.clientX, y: event.clientY, top, left };
    document.addEventListener('pointermove', this.#move);
    document.addEventListener('pointerup', this.#release);
    document.addEventListener('pointercancel', this.#release);
  };

  readonly #move = (event: PointerEvent): void => {
    if (!this.#area || !this.#start) return;
    event.preventDefault();
    event.stopPropagation();
    const x = event.clientX - this.#start.x;
    const y = event.clientY - this.#start.y;
    if (Math.hypot(x, y) > CLICK_REACH) this.#handle?.setPointerCapture(event.pointerId);
    this.#place(this.#area, { top: this.#start.top + y, left: this.#start.left + x });
    if (!this.#sizes) this.#watchSizes(this.#area);
  };

  #place(area: HTMLElement, wanted: Spot): void {
    const { clientWidth: width, clientHeight: height } = document.documentElement;
    const size = { width: area.offsetWidth, height: area.offsetHeight };
    const { top, left } = keepOnPage(wanted, size, { width, height });
    Object.assign(area.style, {
      marginTop: '0',
      marginLeft: '0',
      bottom: 'initial',
      right: 'initial',
      top: `${top}px`,
      left: `${left}px`,
    });
  }

  /** Once moved, the area has a fixed place, and must be kept in the page when sizes change. */
  #watchSizes(area: HTMLElement): void {
    this.#sizes = new ResizeObserver(this.#stay);
    this.#sizes.observe(area);
    window.addEventListener('resize', this.#stay);
  }

  readonly #stay = (): void => {
    if (this.#area)
      this.#place(this.#area, { top: this.#area.offsetTop, left: this.#area.offsetLeft });
  };

  readonly #release = (): void => {
    this.#start = undefined;
    document.removeEventListener('pointermove', this.#move);
    document.removeEventListener('pointerup', this.#release);
    document.removeEventListener('pointercancel', this.#release);
  };
}
