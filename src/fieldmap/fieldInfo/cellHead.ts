import { Text, type TextId } from '../../core/texts';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { CellDetails } from './RMapFieldInfoData';
import { CharData } from '../../player/CharData';
import { ElementType } from '../rules';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import type { PartData } from './details';
import { ResConfig } from '../../core/ResConfig';
import { ResouMapData } from '../ResouMapData';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';

// The head of the window `RMapFieldInfo`: name, level and picture of what is on the cell, and the text that explains it

/** Shows the name, level and picture of what is on the cell, and a monster's health. */
export function drawHead(view: UiOf<'Resource/RMapFieldInfo_new'>, figure: GameAniBase, cell: PartData): void {
  const { leader, health, elementType } = cell.detailsData;
  const { title, level, icon } = headOf(cell);
  view.getChild('Text_Title').text = title;
  view.getChild('text_lv').text = level ? `${TemplateReader.getLanguageById(Text.LEVEL_WORD)}${level}` : '';
  view.getChild('lod_Icon').url = icon;
  const isMonster = cell.detailsType === CellDetails.MONSTER;
  figure.visible = isMonster;
  if (!isMonster) return;
  figure.setData(leader, BattleConfig.DIR_BOTTOM, BattleConfig.UNIT_BEHAVIOR_STAND);
  view.getChild('Bar_MonHp').value = health;
  // The health of a living monster is shown as at least 1 %. For legendary heroes the exact value is shown.
  const isLegend = elementType === ElementType.LEGENDARY_HERO;
  view.getChild('text_MonHp').text = `${isLegend ? health : Math.max(1, Math.floor(health))}%`;
}

interface Head {
  title: string;
  level: number;
  icon: string;
}

/** What the head of the window shows for a monster, a resource, or the ground of an empty plot. */
function headOf(cell: PartData): Head {
  const { name, npcLv } = cell.detailsData;
  // Monsters have an animated figure instead of an icon.
  if (cell.detailsType === CellDetails.MONSTER) return { title: name, level: npcLv, icon: '' };
  return cell.detailsType === CellDetails.RESOURCE ? headOfResource(cell) : headOfGround(cell);
}

function headOfResource({ detailsData, hlTMData: element }: PartData): Head {
  const hasSearched = detailsData.receivePlayerUids.includes(CharData.playerUid);
  // A ruin that the player has searched has another picture.
  const suffix = element?.type === ElementType.RUIN && hasSearched ? '_1' : '';
  const icon = ResConfig.getResouResTe(`${element?.pic}${suffix}`);
  return { title: element?.name ?? detailsData.name, level: element?.lv ?? 0, icon };
}

function headOfGround({ detailsData: { pos }, hlTMData: element }: PartData): Head {
  const tile = ResouMapData.TiledResInt?.getXYZtoImgID(pos.x, pos.y, 0).id ?? 0;
  const ground = ResouMapData.TextureMap.get(tile);
  const title = TemplateReader.getHlMapDefineName(ground?.fileName ?? '');
  return { title, level: element?.lv ?? 0, icon: ground?.url ?? '' };
}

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
