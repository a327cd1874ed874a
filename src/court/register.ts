import { addHandlers, addHooks } from '../core/features';
import { ManageBasis } from '../core/ManageBasis';
import { DynastyLogic } from './DynastyLogic';

Object.assign(ManageBasis.classes, { DynastyLogic });

addHandlers({
  ProtoFactionKing_FactionKingGetFactionsInfoReq: DynastyLogic.recvGetFactionsInfoReq,
  ProtoFactionKing_FactionKingHistoryInfoReq: DynastyLogic.recvGetHistoryInfoReq,
});
addHooks({ DynastyLogic: () => DynastyLogic.inst });
