import { Text } from '../../core/texts';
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

// The head of the window `RMapFieldInfo`: name, level and picture of what is on the cell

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
