export { CommonMinisterFilter } from './CommonMinisterFilter';
