import { analytics } from './analytics';
import { application } from './application';
import { constants } from './constants';
import { errors } from './errors';
import { project } from './project';

/** Copies the own members of each source into the target, later sources over earlier ones. */
export const assign: typeof Object.assign = Object.assign;

/**
 * The codes that server, client library and screens agree on. All of them are texts.
 * One value means different things in different groups: compare a code only within its own group.
 */
const ondrel = Object.freeze({
  ...errors,
  ...constants,
  ...application,
  ...project,
  ...analytics,
});

export default ondrel;
