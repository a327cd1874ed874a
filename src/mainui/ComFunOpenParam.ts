import { ComPublicData } from '../core/ComPublicData';
import type { FunctionRow } from './functionTargets';

export class ComFunOpenParam extends ComPublicData {
  aryFun: FunctionRow[] = [];
}
