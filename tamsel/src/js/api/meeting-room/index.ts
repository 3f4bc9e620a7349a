import admin from './admin';
import client from './client';

export default { admin, client };
