import './spinner.css';
import { Loading } from 'component-kit';

/** A small sign beside something that is loading. */
export const Spinner = () => <Loading size="small" wrapperClassName="msg-spinner" />;
