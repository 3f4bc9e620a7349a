import { type ComponentType, createRef, type Ref } from 'react';

export { createRef };

/** Hands the reference that the owner sets to the component, as its property `_ref`. */
export function forwardRef<P extends object, T>(Comp: ComponentType<P & { _ref?: Ref<T> }>) {
  return function ForwardRef({ ref, ...others }: P & { ref?: Ref<T> }) {
    return <Comp {...(others as unknown as P)} _ref={ref} />;
  };
}
