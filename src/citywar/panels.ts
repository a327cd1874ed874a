export { CommonGroupDispatch } from './CommonGroupDispatch';
export { MainForce } from './MainForce';
export { CityWarDialog } from './war/CityWarDialog';
export { CityWarInfo } from './war/CityWarInfo';
export { CityWarResult } from './war/CityWarResult';
