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
import { PlayerGroupsLogic } from './PlayerGroupsLogic';

const IN_KINGS_WAR_TEXT = 503040;
const UNDER_WAY_TEXT = 503048;
const FROM_CITY_WAR_TEXT = 503050;
const FROM_FIELD_MAP_TEXT = 503051;
const MOVED_ON_TEXT = 503052;
const GIVES_UP_WAR_TEXT = 503156;
const SINGLE_GROUPS = 1;

/** Calls the group of a hero back from wherever it is, after a question when it would give something up. */
export function recall(group: PlayerGroupsItemData, heroId: number): void {
  const { nUID, nState, nStateSecond, nBattleUID, autoInfo } = group;
  const byHand = autoInfo.autoState === AutoState.NORMAL;
  const goOn = () => recallHeroNext(nUID, nState, heroId);
  if (nState === HeroState.CAMP) LegionLogic.sendBarracksDelete(nBattleUID);
  else if (nState === HeroState.DYNASTY) prompt(IN_KINGS_WAR_TEXT);
  else if (nStateSecond === HeroCityWarState.COMBAT) prompt(Text.TEAM_FIGHTS);
  else if (!byHand) ask(UNDER_WAY_TEXT, goOn);
  else if (nState === HeroState.RMAP) ask(FROM_FIELD_MAP_TEXT, goOn);
  else if (nStateSecond === HeroCityWarState.DEAD) ask(FROM_CITY_WAR_TEXT, goOn);
  else CityWarLogic.retreatSingleGroup(nBattleUID);
}

/** Takes a group out of the war for a city. While it fights, that gives the war up. */
export function withdraw({ nUID, nBattleUID, nStateSecond }: PlayerGroupsItemData): void {
  if (nStateSecond !== HeroCityWarState.COMBAT) {
    CityWarLogic.retreatSingleGroup(nBattleUID);
    return;
  }
  ask(GIVES_UP_WAR_TEXT, () => {
    if (PlayerGroupsData.inst.getGroupsByUID(nUID)?.nBattleUID === nBattleUID)
      CityWarLogic.retreatSingleGroup(nBattleUID);
    else prompt(MOVED_ON_TEXT);
  });
}

function ask(question: TextId, goOn: () => void): void {
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: 1,
    content: TemplateReader.getLanguageById(question),
    okHandler: Callback.of(null, goOn),
  });
}

/** The group may have moved on while the player thought. */
function recallHeroNext(uid: number, state: HeroState, heroId: number): void {
  const group = PlayerGroupsData.getisHeroInGroup(heroId);
  if (group?.nUID === uid && group.nState === state) callBack(group);
  else prompt(MOVED_ON_TEXT);
}

function callBack({ nUID, nState, autoInfo, RMapHeroUIDS }: PlayerGroupsItemData): void {
  const onFieldMap = nState === HeroState.RMAP;
  if (autoInfo.autoState === AutoState.NORMAL) {
    if (onFieldMap) ResouMapLogic.sendTreasureRecallMarch(RMapHeroUIDS, Family.TREASURE);
    else PlayerGroupsLogic.sendRecallCityWarIng(nUID);
  } else if (onFieldMap && autoInfo.autoState === AutoState.RMAP) {
    PlayerGroupsLogic.sendRecallQHMarch([nUID], SINGLE_GROUPS);
  } else {
    PlayerGroupsLogic.sendCancelAutoGroupsReq([nUID]);
  }
}
