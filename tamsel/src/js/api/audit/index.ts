import emoji from './emoji';
import file from './file';
import list from './list';
import login from './login';
import screen from './screen';
import sensitive from './sensitive';
import statistics from './statistics';
import tree from './tree';

export default { file, list, login, screen, sensitive, tree, statistics, emoji };
