export { CommonGroupDispatch } from './CommonGroupDispatch';
export { MainForce } from './MainForce';
