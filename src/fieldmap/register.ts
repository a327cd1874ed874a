import { provide } from '../core/features';
import { HegemonyScene } from './HegemonyScene';

const classes = provide({ HegemonyScene });

declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
}
