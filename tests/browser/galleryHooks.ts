import { checkAll } from '../gallery/gallery';
import { checkPanels } from '../gallery/panels';
import { draw, drawings } from './inPage';

Object.assign(window, { inPage: { checkAll, checkPanels, draw, drawings } });
