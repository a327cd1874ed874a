import { GameLocalStorage } from '../../core/GameLocalStorage';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';
import type { TextId } from '../../core/texts';
import { ResouMapData } from '../ResouMapData';
import { CellDetails } from './RMapFieldInfoData';

// Explanations of what players find on the cells of a field map

const HELP_TEXTS: Record<CellDetails, { treasureMap: TextId; kingWar: TextId }> = {
  [CellDetails.RESOURCE]: { treasureMap: 9900026, kingWar: 9900263 },
  [CellDetails.MONSTER]: { treasureMap: 9900027, kingWar: 9900264 },
  [CellDetails.PLOT]: { treasureMap: 9900034, kingWar: 9900034 },
};
/** Title of the first explanation, and the key under which the device remembers that the player has seen it. */
const FIRST_EXPLANATIONS: Partial<Record<CellDetails, { key: string; title: TextId }>> = {
  [CellDetails.RESOURCE]: { key: ResouMapData.RMAP_ONE_RESOU, title: 800252 },
  [CellDetails.MONSTER]: { key: ResouMapData.RMAP_ONE_MONSTER, title: 800253 },
};
const WAS_EXPLAINED = 'OK';

/** Id of the text that explains what is on a cell. */
export function helpTextFor(type: CellDetails): TextId {
  const isKingWar = !!ResouMapData.TiledResInt?.MapType;
  return isKingWar ? HELP_TEXTS[type].kingWar : HELP_TEXTS[type].treasureMap;
}

/** Explains resources when the player sees the first one, and monsters when he sees the first of them. */
export function explainFirst(type: CellDetails): void {
  const explanation = FIRST_EXPLANATIONS[type];
  if (!explanation || SysGameConfig.GUIDE_ONGOING || GameLocalStorage.getItem(explanation.key)) return;
  openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, { LgID: helpTextFor(type), titleLgID: explanation.title });
  GameLocalStorage.setItem(explanation.key, WAS_EXPLAINED);
}
