import { addHandlers, addHooks } from '../core/features';
import { ManageBasis } from '../core/ManageBasis';
import { DynastyLogic } from './DynastyLogic';

const provided = { DynastyLogic };
type Provided = typeof provided;
declare module '../core/ManageBasis' {
  interface FeatureClasses extends Provided {}
}
Object.assign(ManageBasis.classes, provided);

addHandlers({
  ProtoFactionKing_FactionKingGetFactionsInfoReq: DynastyLogic.recvGetFactionsInfoReq,
  ProtoFactionKing_FactionKingHistoryInfoReq: DynastyLogic.recvGetHistoryInfoReq,
});
addHooks({ DynastyLogic: () => DynastyLogic.inst });
