import { ComPublicData } from '../../core/ComPublicData';

/**
 * Parameters of `Activity_DiaoCha`. `type` 0 opens the survey of an activity, 1 the questions of a function's missions.
 */
export class DiaoChaParam extends ComPublicData {
  type = 0;
}
