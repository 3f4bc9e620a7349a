/*
 * Creates the one module loader and offers it as `window.System`.
 */
import { ModuleLoader } from './loader';

window.System = new ModuleLoader();
