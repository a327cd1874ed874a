export { MainForce } from './MainForce';
