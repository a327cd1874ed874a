import { provide } from '../core/features';
import { LegionData } from './LegionData';

const classes = provide({ LegionData });

declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
}
