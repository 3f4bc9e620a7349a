/*
 * Starts the host: the constructor sets everything else going.
 */
import { MainLogic } from './main-logic';

new MainLogic();
