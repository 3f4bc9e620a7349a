import admin from './admin';
import details from './details';
import list from './list';

export default { details, list, admin };
