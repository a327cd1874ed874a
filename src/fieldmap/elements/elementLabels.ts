import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { ElementType } from '../rules';
import { HunterTarget } from './elementTypes';
import { ManResClass } from './ManResClass';
import { ResConfig } from '../../core/ResConfig';
import { ResouMapData } from '../ResouMapData';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { UiComponent } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { stageAndLevel } from '../../pve/monsterHunt/hunterRules';

// What the labels of resources and monsters show, above their pictures on a field map. `RMap_ResTeamUILayer` creates and
// places the labels.

/** The parts of a label, from the top layer down. */
export interface Label {
  /** Texts. */
  up: UiComponent;
  /** Pictures behind the texts. */
  under2: UiComponent;
  under: UiComponent;
}

const HEALTH_WIDTH = 140;
/** Width of the background of a monster's name beside the text, on both sides together. */
const NAME_MARGIN = 28;
const WAR_TYPES: readonly number[] = [ElementType.WAR_CHEST, ElementType.WAR_GRAIL, ElementType.WAR_BEACON];

/**
 * Pages of the controller `c_GW` in the labels of monsters. All but `ORDINARY` are for targets of the monster hunt,
 * which players have tracked down.
 */
enum MonsterPage {
  ORDINARY,
  OF_OTHERS,
  OURS,
  BOSS,
}

/** Shows name and level of a resource. */
export function fillResource({ up, under, under2 }: Label, { ResTM }: ManResClass): void {
  up.getChild('text_lv').text = levelText(ResTM?.lv ?? 0);
  up.getChild('text_GatherName').text = ResTM?.name ?? '';
  const isOfKingWar = WAR_TYPES.includes(ResTM?.type ?? 0);
  for (const part of [up, under, under2]) part.setPage('c_type', isOfKingWar);
}

/** Shows name, level and health of a monster, and whose target it is in the monster hunt. */
export function fillMonster(label: Label, monster: ManResClass): void {
  const { up, under, under2 } = label;
  const { monsterLv, star } = monster;
  const name = up.getChild('text_MonsterName');
  name.text = monster.monsterName;
  fitBackground(under.getChild('img_name'), name.textWidth + NAME_MARGIN);
  up.getChild('text_lv').text = levelText(monsterLv);
  const kind = monsterPage(monster);
  const isHunted = kind !== MonsterPage.ORDINARY;
  // Stars are counted from 1, pages from 0.
  const starPage = isHunted ? Math.max(star - 1, 0) : 0;
  for (const part of [up, under, under2]) {
    part.setPage('c_GW', kind);
    part.setPage('c_quality', starPage);
  }
  if (kind === MonsterPage.BOSS) under.getChild('lod_icon').icon = bossIcon(monsterLv);
  monsterUpData(label, monster);
}

/** Changes the width of a text's background. Its centre stays in place. */
export function fitBackground(background: UiObject, width: number): void {
  const centre = background.x + background.width / 2;
  background.width = width;
  background.x = centre - width / 2;
}

/** Shows the health of a wounded monster, and an arrow above monsters of the next level that the player can reach. */
function monsterUpData({ up, under }: Label, monster: ManResClass): void {
  const isOnTreasureMap = !monster.MapType;
  const isOrdinary = isOnTreasureMap && !monster.monsterHunterType && !monster.isLimitedHero;
  const isNextLevel = monster.monsterLv === CharData.huntWildLv + 1;
  const hasArrow = isOrdinary && isNextLevel && !SysGameConfig.GUIDE_ONGOING;
  for (const part of [up, under]) part.setPage('c_first', hasArrow);
  under.getChild('bar').width = (monster.monsterHPPer / 100) * HEALTH_WIDTH;
  under.getChild('gro_health').visible = monster.monsterHPPer < 100;
}

/** Icon of a boss in the monster hunt. His level contains his stage, which decides the icon: 203 is level 3 of stage 2. */
function bossIcon(level: number): string {
  const [stage] = stageAndLevel(level);
  return ResConfig.getResouSpace(`icon_h${stage}`);
}

function monsterPage({ monsterHunterType, playerUid, factionUid }: ManResClass): MonsterPage {
  if (monsterHunterType === HunterTarget.NONE) return MonsterPage.ORDINARY;
  if (monsterHunterType === HunterTarget.BOSS) return MonsterPage.BOSS;
  const isOurs = playerUid === CharData.playerUid || ResouMapData.IsSameLegion(factionUid);
  return isOurs ? MonsterPage.OURS : MonsterPage.OF_OTHERS;
}

const levelText = (level: number): string => TemplateReader.getLanguageById(Text.LEVEL_WORD) + level;
