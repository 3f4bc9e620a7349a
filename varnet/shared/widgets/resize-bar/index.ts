import { clamp } from 'lodash-es';

/** How near the pointer must be to an edge to take hold of it. */
const REACH = 4;

const DIRECTIONS = [
  { start: 'left', size: 'width', pointer: 'clientX', cursor: 'ew-resize' },
  { start: 'top', size: 'height', pointer: 'clientY', cursor: 'ns-resize' },
] as const;

interface ResizeOptions {
  /** 0 changes the width, 1 the height. */
  dir?: number | string;
  /** 1 is the far edge, right or bottom; anything else the near one. */
  area?: number | string;
  min?: number | string;
  max?: number | string;
  /** Gets the new size when the user lets go. */
  onChanged?(size: number): void;
}

export interface PointerAt {
  clientX: number;
  clientY: number;
  currentTarget: EventTarget | null;
}

interface Drag {
  size: number;
  pointer: number;
  /** The size that the drag has set. */
  last?: number;
}

const isNumber = (value: unknown): boolean =>
  value !== undefined && value !== null && value !== '' && !Number.isNaN(Number(value));

/** Lets the user drag one edge of an element. Owners report the pointer's moves over their elements. */
class ResizeBar {
  #dir = 0;
  #area = 1;
  #min = 150;
  #max = 600;
  #onChanged?: (size: number) => void;
  /** The element whose edge the pointer is at. */
  #element?: HTMLElement;
  #drag?: Drag;

  init(): void {
    document.addEventListener('pointerdown', this.dragStart);
    // A press that takes hold of an edge selects no text.
    document.addEventListener('mousedown', (event) => this.#drag && event.preventDefault());
  }

  setOpts({ dir, area, min, max, onChanged }: ResizeOptions): void {
    if (isNumber(dir)) this.#dir = Number(dir);
    if (isNumber(area)) this.#area = Number(area);
    if (isNumber(min)) this.#min = Number(min);
    if (isNumber(max)) this.#max = Number(max);
    this.#onChanged = onChanged;
  }

  hoverResizeBar(event: PointerAt, options?: ResizeOptions): void {
    if (this.#drag) return;
    if (options) this.setOpts(options);
    if (this.#isAtEdge(event)) this.enterResizeBar(event);
    else this.leaveResizeBar();
  }

  enterResizeBar(event: PointerAt, options?: ResizeOptions): void {
    if (options) this.setOpts(options);
    if (!(event.currentTarget instanceof HTMLElement)) return;
    this.#element = event.currentTarget;
    document.body.style.cursor = this.#direction.cursor;
  }

  leaveResizeBar(): void {
    if (this.#drag || !this.#element) return;
    this.#element = undefined;
    document.body.style.cursor = 'initial';
  }

  readonly dragStart = (event: PointerEvent): void => {
    if (!this.#element) return;
    const { size, pointer } = this.#direction;
    this.#drag = {
      size: this.#element.getBoundingClientRect()[size],
      pointer: event[pointer],
    };
    // Over an embedded page the moves would get lost.
    this.#element.setPointerCapture(event.pointerId);
    document.addEventListener('pointermove', this.dragging);
    document.addEventListener('pointerup', this.dragEnd);
    document.addEventListener('pointercancel', this.dragEnd);
  };

  readonly dragging = (event: PointerEvent): void => {
    if (!this.#element || !this.#drag) return;
    event.preventDefault();
    const { size, pointer } = this.#direction;
    const way = event[pointer] - this.#drag.pointer;
    const wanted = this.#drag.size + (this.#area === 1 ? way : -way);
    this.#drag.last = clamp(wanted, this.#min, this.#max);
    this.#element.style[size] = `${this.#drag.last}px`;
  };

  readonly dragEnd = (): void => {
    document.removeEventListener('pointermove', this.dragging);
    document.removeEventListener('pointerup', this.dragEnd);
    document.removeEventListener('pointercancel', this.dragEnd);
    const size = this.#drag?.last;
    this.#drag = undefined;
    if (size !== undefined) this.#onChanged?.(size);
  };

  get #direction() {
    return DIRECTIONS[this.#dir === 1 ? 1 : 0];
  }

  #isAtEdge({ currentTarget, clientX, clientY }: PointerAt): boolean {
    if (!(currentTarget instanceof Element)) return false;
    const box = currentTarget.getBoundingClientRect();
    const { start, size, pointer } = this.#direction;
    const at = { clientX, clientY };
    const inside = at[pointer] - box[start];
    const edge = this.#area === 1 ? box[size] : 0;
    if (inside < 0 || inside > box[size] || Math.abs(inside - edge) > REACH) return false;

    // What floats over the edge takes the press itself, like the results of a search or emoji.
    const isOver = (place: typeof at) =>
      currentTarget.contains(document.elementFromPoint(place.clientX, place.clientY));
    const beyond = box[start] + edge + (this.#area === 1 ? 1 : -1);
    return isOver(at) && !isOver({ ...at, [pointer]: beyond });
  }
}

export const resizeBar = new ResizeBar();
resizeBar.init();
