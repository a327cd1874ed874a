import { ComPublicData } from '../../core/ComPublicData';

/** A survey of an activity, or with type 1 the questions of a function's missions. */
export class DiaoChaParam extends ComPublicData {
  type = 0;
}
