import { addHandlers, addHooks, provide } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPanels } from '../ui/framework/addPanels';
import { CommonMinisterFilterParam } from './CommonMinisterFilterParam';
import { DynastyLogic } from './DynastyLogic';

const classes = provide({ DynastyLogic });

addHandlers({
  ProtoFactionKing_FactionKingGetFactionsInfoReq: DynastyLogic.recvGetFactionsInfoReq,
  ProtoFactionKing_FactionKingHistoryInfoReq: DynastyLogic.recvGetHistoryInfoReq,
});
addHooks({ DynastyLogic: () => DynastyLogic.inst });

const panels = addPanels(() => import('./panels'), {
  name: PanelManageIdx.COMMON_MINISTER_FILTER,
  _class: 'CommonMinisterFilter',
  resName: ['Common', 'Head'],
  parentID: PanelManageLayer.POPUPLAYER,
  record: () => new CommonMinisterFilterParam(),
});

declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
  interface RecordOfPanel extends RecordsOf<typeof panels> {}
}
