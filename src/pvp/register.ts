import { addHandlers, addHooks, provide } from '../core/features';
import { CrossServerLogic } from './CrossServerLogic';
import { CrossSettlementLogic } from './CrossSettlementLogic';
import { CrossCartoonData } from './CrossCartoonData';
import { CrossReport } from './CrossReport';
import { FourWarWgbyLogic } from './FourWarWgbyLogic';
import { GodOfWarData } from './GodOfWarData';
import { GodOfWarLogic } from './GodOfWarLogic';

const classes = provide({
  CrossCartoonData,
  CrossReport,
  CrossSettlementLogic,
  FourWarWgbyLogic,
  GodOfWarData,
  GodOfWarLogic,
});

addHandlers({ ProtoCrossRank_CrossServerResultReq: CrossSettlementLogic.recvCrossServerResult });
addHooks({ CrossServerLogic: () => CrossServerLogic.inst, CrossSettlementLogic: () => CrossSettlementLogic.inst });

declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
}
