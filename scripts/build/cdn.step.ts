/*
 * Runs the shared content build as a step and drops its rows.
 */
import type { BuildStep } from '../build';
import { content } from './cdn';

const step: BuildStep = async () => void (await content());

export default step;
