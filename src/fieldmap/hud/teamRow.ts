import { HeroState } from '../../citywar/HeroState';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { Callback } from '../../engine/Callback';
import { FrameAnimation } from '../../engine/FrameAnimation';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { BuffLogic, type BuffInfo } from '../../player/BuffLogic';
import { CharData } from '../../player/CharData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { MarchingClass } from '../marches/MarchingClass';
import { MarchStatus } from '../rules';
import { ResouMapData } from '../ResouMapData';
import { isTroopGroup, type Team } from './ListedTeams';

// Draws the rows in the list of the player's teams beside a field map. `RMap_MarchingPanel` handles taps on them.

export type TeamRow = UiOf<'Resource/MarchingPanel.list_item'>;

/** Place of the revival effect, relative to the middle of the team's portrait. */
const REVIVAL = { x: -43, y: -74, scale: 0.45 };
/** Health of teams is in percent. */
const FULL_HEALTH = 100;
/** Pages of the controller `c_Show` in a row. */
enum RowPage {
  ADD_TEAM = 0,
  TEAM = 2,
  SELECTED_TEAM = 3,
}
/** Pages of the controller `teamstatus`: what a team is doing. */
enum TeamStatus {
  MARCHING_STATUS_FAIL = 1,
  MARCHING_STATUS_BATTLE,
  MARCHING_STATUS_WALK,
  MARCHING_STATUS_PICK,
  MARCHING_STATUS_BACK,
  MARCHING_STATUS_STAND,
  MARCHING_STATUS_UNDERFLOOR,
  IDLE_IN_KING_WAR,
  IDLE_ON_TREASURE_MAP,
}
const PAGES_BY_STATUS: Partial<Record<MarchStatus, TeamStatus>> = {
  [MarchStatus.MOVES]: TeamStatus.MARCHING_STATUS_WALK,
  [MarchStatus.COLLECTS]: TeamStatus.MARCHING_STATUS_PICK,
  [MarchStatus.RETURNS]: TeamStatus.MARCHING_STATUS_BACK,
  [MarchStatus.RETREATS]: TeamStatus.MARCHING_STATUS_BACK,
  [MarchStatus.STATIONED]: TeamStatus.MARCHING_STATUS_STAND,
  [MarchStatus.AMBUSHES]: TeamStatus.MARCHING_STATUS_UNDERFLOOR,
};
/** Owner of the listeners for taps on icons. */
const taps = {};

/** Draws the row that adds a team, or explains why the player can have no further team now. */
export function drawAddRow(row: TeamRow, explainsLimit: boolean): void {
  row.setPage('c_Show', RowPage.ADD_TEAM);
  row.setPage('c_1', explainsLimit);
  // Rows are reused: remove the marks of the team that this row has shown before.
  for (const mark of ['c_autopick', 'c_buff', 'c_battle', 'teamstatus'] as const) row.setPage(mark, false);
}

/** Draws a team. `march`: null if the team is not on the map. */
export function drawTeam(row: TeamRow, team: Team, march: MarchingClass | null): void {
  const [leaderId] = team.aryValidHeroID;
  const quality = HeroData.getHeroById(leaderId)?.potential ?? 0;
  const isSelected = team.nUID === ResouMapData.CurrTeamUid;
  const isAutomatic = isTroopGroup(team) && team.autoInfo.autoState > 0;
  row.setPage('c_Show', isSelected ? RowPage.SELECTED_TEAM : RowPage.TEAM);
  row.setPage('c_autopick', isAutomatic);
  row.getChild('loader_content').url = ResConfig.getHeroHeadUrl(leaderId);
  // Background 1 belongs to quality 0.
  row.getChild('lod_bg').url = ComSlot.ICON_BG[quality + 1];
  ComFunConfig.getzZICON(row.getChild('lod_quality'), quality);
  row.getChild('text_name').text = team.strName;

  // The row blinks while the team is under attack.
  const isUnderAttack = !!march?.isBeAtk;
  row.setPage('c_battle', isUnderAttack);
  const blink = row.getTransition('t_battle');
  if (isUnderAttack && !blink.playing) blink.repeat();
  else if (!isUnderAttack) blink.stop();

  if (march) showMarch(row, team, march);
  else showIdle(row, team);
}

/** Shows the health of a team on the map, its buffs (temporary bonuses), what it is doing, and its remaining time. */
function showMarch(row: TeamRow, team: Team, march: MarchingClass): void {
  const secondsLeft = march.estimateTime - CharData.time;
  row.getChild('text_Time').text = secondsLeft > 0 ? TimeUtil.numberToTime(secondsLeft) : '';
  const bar = row.getChild('bar_HP');
  bar.max = FULL_HEALTH;
  bar.value = march.HpPer;
  const isDefeated = march.HpPer <= 0;
  row.getChild('loader_content').grayed = isDefeated;
  // When the team is back at home, an animation shows its revival.
  if (isDefeated) team.isPlayAni = true;
  const isFighting = march.getMarchIsAtk();
  const livingPage = isFighting ? undefined : PAGES_BY_STATUS[march.status];
  const page = livingPage ?? TeamStatus.MARCHING_STATUS_BATTLE;
  row.setPage('teamstatus', isDefeated ? TeamStatus.MARCHING_STATUS_FAIL : page);

  const map = march.MapType ? FunctionManageIdx.DYNASTY_HEGMONY : FunctionManageIdx.RMAP;
  const key = isTroopGroup(team) ? team.heroUidStr : team.nUID;
  const buffs = BuffLogic.getGroupBuffArr(map, key) ?? [];
  row.setPage('c_buff', buffs.length > 0);
  const list = row.getChild('list_buff');
  list.itemRenderer = (index, icon) => ListMarchingBuff(icon, buffs[index]);
  list.numItems = buffs.length;
}

/** Draws the icon of a buff. A tap opens the details. */
function ListMarchingBuff(icon: UiOf<'Resource/MarchingPanel.list_item.list_buff_item'>, buff: BuffInfo): void {
  const { funcId, heroUidStr } = buff;
  const slot = icon.getChild('com_item');
  ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_ITEM}:${buff.BuffTm?.item ?? 0}:0`);
  slot.touchable = false;
  icon.offAll(taps);
  icon.onClick(taps, () => openPanel(PanelManageIdx.HMAP_BUFF_SHOW, { funcId, heroUidStr }));
}

/** Shows a team that has no march on this map: it is at home, or fights in a city war. */
function showIdle(row: TeamRow, team: Team): void {
  const isKingWar = !!ResouMapData.TiledResInt?.MapType;
  row.setPage('teamstatus', isKingWar ? TeamStatus.IDLE_IN_KING_WAR : TeamStatus.IDLE_ON_TREASURE_MAP);
  row.getChild('lbl_Zzz').getChild('title').text = TemplateReader.getLanguageById(
    isInCityWar(team) ? Text.ON_DUTY : Text.IDLE,
  );
  row.getChild('loader_content').grayed = false;
  const bar = row.getChild('bar_HP');
  bar.max = FULL_HEALTH;
  // During the tutorial, teams at home look unhurt.
  bar.value = SysGameConfig.GUIDE_ONGOING ? FULL_HEALTH : team.HpPer;
  row.setPage('c_buff', false);

  // Once after the team was defeated, an effect over its portrait shows its revival.
  const isRevived = team.isPlayAni;
  if (!isRevived) return;
  team.isPlayAni = false;
  const url = ResConfig.getEffectUrl('revive');
  const effect = new FrameAnimation();
  effect.scale.set(REVIVAL.scale);
  effect.position.set(REVIVAL.x, REVIVAL.y);
  effect.events.on('complete', effect, effect.destroy);
  row.getChild('lod_tx').node.addChild(effect);
  effect.loadAtlas(
    url,
    Callback.of(effect, () => effect.play(url, 0, false)),
  );
}

export const isInCityWar = (team: Team): boolean => isTroopGroup(team) && team.nState === HeroState.CITY_WAR;
