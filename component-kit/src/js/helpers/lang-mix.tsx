import { type ComponentType, useEffect, useReducer } from 'react';
import type { LangTable, Texts } from './lang-table';

export interface LangProps {
  /** The component's own text, else the table's under `tableKey`. */
  getLangKey: (key: string, tableKey?: string) => string | undefined;
  /** The component's property `name`, else the text. */
  getLangProps: (name: string, key?: string, tableKey?: string) => unknown;
}

/** Gives a component the texts of a table, which its property `lang` changes. */
export function langMix(table: LangTable) {
  return <P extends object>(Comp: ComponentType<P & LangProps>) =>
    function LangMix(props: P & { lang?: Texts }) {
      const [, redraw] = useReducer((count: number) => count + 1, 0);
      useEffect(() => {
        const key = table._monitor.on(redraw);
        return () => void table._monitor.off(key);
      }, []);

      table.merge(props.lang);
      const getLangKey: LangProps['getLangKey'] = (key, tableKey = key) =>
        props.lang?.[key] || table.text(tableKey);
      const getLangProps: LangProps['getLangProps'] = (name, key = name, tableKey = key) =>
        Reflect.get(props, name) ?? getLangKey(key, tableKey);
      return <Comp {...props} getLangKey={getLangKey} getLangProps={getLangProps} />;
    };
}
