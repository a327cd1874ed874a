import { ManageBasis } from '../core/ManageBasis';
import { LegionData } from './LegionData';

const provided = { LegionData };
type Provided = typeof provided;
declare module '../core/ManageBasis' {
  interface FeatureClasses extends Provided {}
}
Object.assign(ManageBasis.classes, provided);
