export { TimeAxisInfo } from './TimeAxisInfo';
export { TimeAxisWindow } from './TimeAxisWindow';
