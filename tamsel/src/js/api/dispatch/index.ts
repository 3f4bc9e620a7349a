import cloud from './cloud';
import cluster from './cluster';

export default { cluster, cloud };
