import { addHandlers, addHooks } from '../core/features';
import { ManageBasis } from '../core/ManageBasis';
import { CrossServerLogic } from './CrossServerLogic';
import { CrossSettlementLogic } from './CrossSettlementLogic';
import { CrossCartoonData } from './CrossCartoonData';
import { CrossReport } from './CrossReport';
import { FourWarWgbyLogic } from './FourWarWgbyLogic';
import { GodOfWarData } from './GodOfWarData';
import { GodOfWarLogic } from './GodOfWarLogic';

const provided = { CrossCartoonData, CrossReport, CrossSettlementLogic, FourWarWgbyLogic, GodOfWarData, GodOfWarLogic };
type Provided = typeof provided;
declare module '../core/ManageBasis' {
  interface FeatureClasses extends Provided {}
}
Object.assign(ManageBasis.classes, provided);

addHandlers({ ProtoCrossRank_CrossServerResultReq: CrossSettlementLogic.recvCrossServerResult });
addHooks({ CrossServerLogic: () => CrossServerLogic.inst, CrossSettlementLogic: () => CrossSettlementLogic.inst });
