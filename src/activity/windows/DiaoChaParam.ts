import { ComPublicData } from '../../core/ComPublicData';

/**
 * Parameters of `Activity_DiaoCha`. `type` 0 opens the survey of the activity `tab`. `type` 1 opens questions about a
 * game feature; `tab` is then an id in the table `FunctionMissionType`.
 */
export class DiaoChaParam extends ComPublicData {
  type = 0;
}
