import { addHandlers, addHooks, provide } from '../core/features';
import { DynastyLogic } from './DynastyLogic';

const classes = provide({ DynastyLogic });

addHandlers({
  ProtoFactionKing_FactionKingGetFactionsInfoReq: DynastyLogic.recvGetFactionsInfoReq,
  ProtoFactionKing_FactionKingHistoryInfoReq: DynastyLogic.recvGetHistoryInfoReq,
});
addHooks({ DynastyLogic: () => DynastyLogic.inst });

declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
}
