import { ManageBasis } from '../core/ManageBasis';
import { HegemonyScene } from './HegemonyScene';

const provided = { HegemonyScene };
type Provided = typeof provided;
declare module '../core/ManageBasis' {
  interface FeatureClasses extends Provided {}
}
Object.assign(ManageBasis.classes, provided);
