export { CitySubmerge } from './CitySubmerge';
export { Writingoff } from './Writingoff';
