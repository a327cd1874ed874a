import { addHandlers, addHooks, provide } from '../core/features';
import { CrossServerLogic } from './CrossServerLogic';
import { CrossSettlementLogic } from './CrossSettlementLogic';
import { CrossCartoonData } from './CrossCartoonData';
import { CrossReport } from './CrossReport';
import { FourWarWgbyLogic } from './FourWarWgbyLogic';

const classes = provide({
  CrossCartoonData,
  CrossReport,
  CrossSettlementLogic,
  FourWarWgbyLogic,
});

addHandlers({ ProtoCrossRank_CrossServerResultReq: CrossSettlementLogic.recvCrossServerResult });
addHooks({ CrossServerLogic: () => CrossServerLogic.inst, CrossSettlementLogic: () => CrossSettlementLogic.inst });

declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
}
