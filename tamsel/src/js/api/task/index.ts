import create from './create';
import detail from './detail';
import list from './list';
import tree from './tree';

export default { list, create, detail, tree };
