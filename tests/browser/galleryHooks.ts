import { checkAll } from '../gallery/gallery';
import { checkPanels } from '../gallery/panels';
import { draw } from './inPage';

Object.assign(window, { inPage: { checkAll, checkPanels, draw } });
