import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { ResouMapLogic } from '../fieldmap/ResouMapLogic';
import { Family } from '../fieldmap/sides';
import { LegionLogic } from '../legion/LegionLogic';
import { AutoState } from './AutoState';
import { CityWarLogic } from './CityWarLogic';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import { PlayerGroupsData } from './PlayerGroupsData';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';
import { PlayerGroupsLogic, FieldRecall } from './PlayerGroupsLogic';
import { MessageBoxKind } from '../core/MessageBoxKind';

const IN_KINGS_WAR_TEXT = 503040;
const UNDER_WAY_TEXT = 503048;
const FROM_CITY_WAR_TEXT = 503050;
const FROM_FIELD_MAP_TEXT = 503051;
const MOVED_ON_TEXT = 503052;
const GIVES_UP_WAR_TEXT = 503156;

/**
 * Recalls the troop group of a hero. A group in the king war or in a fight cannot be recalled. The player is asked first
 * if the group is in an automatic dispatch, is on the field map, or has fallen in a city war. If several cases apply,
 * the first one below counts.
 */
export function recall(group: PlayerGroupsItemData, heroId: number): void {
  const { nUID, nState: place, nStateSecond: activity, nBattleUID, autoInfo } = group;
  const isAutomatic = autoInfo.autoState !== AutoState.NORMAL;
  const isFighting = activity === HeroCityWarState.COMBAT;
  const hasFallen = activity === HeroCityWarState.DEAD;
  const recallNow = () => recallHeroNext(nUID, place, heroId);
  if (place === HeroState.CAMP) LegionLogic.sendBarracksDelete(nBattleUID);
  else if (place === HeroState.DYNASTY) prompt(IN_KINGS_WAR_TEXT);
  else if (isFighting) prompt(Text.TEAM_FIGHTS);
  else if (isAutomatic) confirmThen(UNDER_WAY_TEXT, recallNow);
  else if (place === HeroState.RMAP) confirmThen(FROM_FIELD_MAP_TEXT, recallNow);
  else if (hasFallen) confirmThen(FROM_CITY_WAR_TEXT, recallNow);
  // The group waits in a city war.
  else CityWarLogic.retreatSingleGroup(nBattleUID);
}

/** Withdraws a group from a city war. If the group is fighting, this gives up the war, so the player is asked first. */
export function withdraw({ nUID, nBattleUID, nStateSecond }: PlayerGroupsItemData): void {
  if (nStateSecond !== HeroCityWarState.COMBAT) {
    CityWarLogic.retreatSingleGroup(nBattleUID);
    return;
  }
  confirmThen(GIVES_UP_WAR_TEXT, () => {
    const isStillInWar = PlayerGroupsData.inst.getGroupsByUID(nUID)?.nBattleUID === nBattleUID;
    if (isStillInWar) CityWarLogic.retreatSingleGroup(nBattleUID);
    else prompt(MOVED_ON_TEXT);
  });
}

function confirmThen(question: TextId, proceed: () => void): void {
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    content: TemplateReader.getLanguageById(question),
    okHandler: Callback.of(null, proceed),
  });
}

/** Recalls a group after the player has confirmed. The group may have gone elsewhere while the question was open. */
function recallHeroNext(uid: number, state: HeroState, heroId: number): void {
  const group = PlayerGroupsData.getisHeroInGroup(heroId);
  if (group?.nUID === uid && group.nState === state) sendRecall(group);
  else prompt(MOVED_ON_TEXT);
}

/** Recalls a group from the field map or from a city war. An automatic dispatch of the group ends. */
function sendRecall({ nUID, nState, autoInfo, RMapHeroUIDS }: PlayerGroupsItemData): void {
  const isOnFieldMap = nState === HeroState.RMAP;
  const isAutomatic = autoInfo.autoState !== AutoState.NORMAL;
  if (!isAutomatic && isOnFieldMap) ResouMapLogic.sendTreasureRecallMarch(RMapHeroUIDS, Family.TREASURE);
  else if (!isAutomatic) PlayerGroupsLogic.sendRecallCityWarIng(nUID);
  else if (isOnFieldMap && autoInfo.autoState === AutoState.RMAP)
    PlayerGroupsLogic.sendRecallQHMarch([nUID], FieldRecall.GIVEN_GROUPS);
  else PlayerGroupsLogic.sendCancelAutoGroupsReq([nUID]);
}
