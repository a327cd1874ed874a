import { checkAll } from '../gallery/gallery';
import { checkPanels } from '../gallery/panels';
import { draw, drawings } from './inPage';
import './sizesOnly';

Object.assign(window, { inPage: { checkAll, checkPanels, draw, drawings } });
