import {
  type ComponentType,
  useContext,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { page } from '../../config/page';
import { Animate, type AnimateSettings, type AnimationEnd } from '../../util/animate';
import { RegionContext } from '../../util/outside';
import type { ShowDom } from './show-dom';

export interface LayerProps {
  visible?: boolean;
  /** The host in which the component was opened. */
  rdom?: ShowDom;
  /** Where to render: into an element, in place (true or false), or into a container of its own. */
  getContainer?: Element | boolean | '' | null;
  animProps?: AnimateSettings;
}

/**
 * The element that a layer renders into. If the layer makes it itself, it is in the page only while
 * in use.
 */
export class Child {
  readonly parent: Element | null;
  readonly isBody: boolean;
  isAdd = false;

  constructor(container?: Element | boolean | '' | null) {
    this.isBody = typeof container !== 'boolean' && !container;
    this.parent = container instanceof Element ? container : null;
    if (this.isBody) this.parent = document.createElement('div');
  }

  add(): void {
    if (!this.parent || this.isAdd) return;
    this.isAdd = true;
    if (this.isBody) document.body.append(this.parent);
  }

  remove(): void {
    if (!this.isAdd) return;
    this.isAdd = false;
    if (this.isBody) this.parent?.remove();
  }
}

page._wvq_close_anim = 0;

const ANIMATION: AnimateSettings = { animConfig: { opacity: [1, 0] } };
const FADE_MS = 150;

/** Shows a component in a layer above the page, faded in and out as its `visible` tells. */
export function SuperDom<P extends object>(Comp: ComponentType<P>): ComponentType<P & LayerProps> {
  function Layer(props: P & LayerProps) {
    const { rdom, getContainer, animProps = ANIMATION } = props;
    const [child] = useState(
      () => new Child(typeof getContainer === 'boolean' ? getContainer : getContainer || rdom?.dom),
    );
    const [appOK, setAppOK] = useState(false);
    const region = useContext(RegionContext);
    const drawn = useRef(false);
    if (drawn.current) rdom?.update(props, { appOK });

    // On every redraw of the owner, changed or not: a dialog that closed itself comes back with it.
    useLayoutEffect(() => {
      drawn.current = true;
      if (props.visible) child.add();
      setAppOK(Boolean(props.visible));
    }, [props, child]);

    useEffect(() => {
      if (getContainer) return;
      let mounted = true;
      rdom?.removePromise?.promise.then(() => {
        if (mounted) setAppOK(false);
      });
      return () => {
        mounted = false;
      };
    }, [rdom, getContainer]);

    useLayoutEffect(() => () => child.remove(), [child]);

    const content = appOK && props.visible && <Comp key="JustForAnimation" {...props} />;
    if (typeof getContainer === 'boolean' || !child.parent) return content;

    const onEnd = (end: AnimationEnd) => {
      if (end.type === 'leave') child.remove();
      animProps.onEnd?.(end);
    };
    return createPortal(
      page._wvq_close_anim ? (
        content && (
          <div ref={region?.add} className={animProps.className}>
            {content}
          </div>
        )
      ) : (
        <Animate {...animProps} duration={animProps.duration ?? FADE_MS} onEnd={onEnd}>
          {content}
        </Animate>
      ),
      child.parent,
    );
  }
  Layer.displayName = 'SuperDom';
  return Layer;
}
