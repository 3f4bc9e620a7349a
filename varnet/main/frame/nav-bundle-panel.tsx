import { Loading } from 'component-kit';
import { type ComponentType, useEffect, useState } from 'react';
import { useLatest } from '../../shared/answers/latest';
import { getText } from '../../shared/lang';
import { importModule } from '../../shared/page';
import { isOutdated } from '../../shared/page/outdated';
import { RetryLink } from '../../shared/widgets/retry-link';

interface BundleTab {
  key: string;
  js: string;
  init?: boolean;
  isCurr: boolean;
}

/** The loader gives a record that holds the bundle under its name. */
function panelOf(record: unknown): ComponentType {
  const [bundle] = Object.values(record ?? {});
  const { module } = (bundle ?? {}) as { module?: ComponentType };
  if (!module) throw new Error('The bundle has no panel');
  return module;
}

/** The panel of a tab whose code is a bundle of its own: loaded on first use, mounted for good. */
export function NavBundlePanel({ data }: { data: BundleTab }) {
  const { js, init, isCurr } = data;
  const [Panel, setPanel] = useState<ComponentType>();
  const [tries, setTries] = useState(1);
  const [failure, setFailure] = useState<'network' | 'outdated'>();
  const latest = useLatest();

  // biome-ignore lint/correctness/useExhaustiveDependencies: `tries` starts the import again
  useEffect(() => {
    if (!init) return;
    setFailure(undefined);
    const loading = importModule(js)
      .then(panelOf)
      .catch((error: unknown) => {
        console.error(`Loading ${js} failed`, error);
        return isOutdated(error) ? 'outdated' : 'network';
      });
    void latest.use(loading, (found) =>
      typeof found === 'string' ? setFailure(found) : setPanel(() => found),
    );
  }, [js, init, tries]);

  if (!init) return null;
  return (
    <section className="nav-bundle-panel" hidden={!isCurr}>
      {Panel && <Panel />}
      {!Panel && !failure && <Loading />}
      {!Panel && failure && (
        <p className="panel-failed" role="alert">
          {failure === 'outdated' ? getText('update.outdated') : getText('error.netError')}
          <RetryLink onClick={() => setTries(tries + 1)} />
        </p>
      )}
    </section>
  );
}
