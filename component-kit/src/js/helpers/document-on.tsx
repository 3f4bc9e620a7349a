import {
  type ComponentType,
  type Ref,
  useContext,
  useEffect,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import { onPageEvent, Region, RegionContext } from '../util/outside';

/** For the handler `onClick` the component may have `documentOnClick`, and so on. */
export type PageListeners = {
  [method: `documentOn${string}`]: ((event: Event, contains: boolean) => unknown) | undefined;
};

const pageEvent = (handler: string): string =>
  handler === 'onDoubleClick'
    ? 'dblclick'
    : /^on[A-Z]/.test(handler)
      ? handler.slice(2).toLowerCase()
      : handler;

const methodName = (handler: string): `documentOn${string}` =>
  `documentOn${handler.replace(/^on/, '')}`;

/**
 * Tells a component of events anywhere on the page, and whether each passed through the component:
 * through its root element, which gets `ref={region.add}`, or an overlay opened inside it.
 */
export function documentOn(handlers: readonly string[]) {
  return <P extends object, T extends object>(
    Comp: ComponentType<P & { region: Region; dom: Ref<T & PageListeners> }>,
  ) =>
    function DocumentOn(props: P & { ref?: Ref<{ dom: T | null }> }) {
      const dom = useRef<T & PageListeners>(null);
      useImperativeHandle(props.ref, () => ({
        get dom() {
          return dom.current;
        },
      }));

      const owner = useContext(RegionContext);
      const [region] = useState(() => new Region(owner));
      useEffect(() => {
        const stops = handlers.map((handler) =>
          onPageEvent(pageEvent(handler), (event) => {
            dom.current?.[methodName(handler)]?.(event, region.contains(event));
          }),
        );
        return () => {
          for (const stop of stops) stop();
        };
      }, [region]);

      return (
        <RegionContext value={region}>
          <Comp {...props} dom={dom} region={region} />
        </RegionContext>
      );
    };
}
