import { addHandlers, addHooks } from '../core/features';
import { ManageBasis } from '../core/ManageBasis';
import { CrossServerLogic } from './CrossServerLogic';
import { CrossSettlementLogic } from './CrossSettlementLogic';

Object.assign(ManageBasis.classes, { CrossSettlementLogic });

addHandlers({ ProtoCrossRank_CrossServerResultReq: CrossSettlementLogic.recvCrossServerResult });
addHooks({ CrossServerLogic: () => CrossServerLogic.inst, CrossSettlementLogic: () => CrossSettlementLogic.inst });
