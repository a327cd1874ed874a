import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { pageOfCondition, conditionPage } from '../../pvp/conditionPage';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { RESERVE } from './towerRules';
import {
  type Occupant,
  isTeam,
  isOwnTeam,
  conditionOf,
  type TowerTeam,
  isTeamLocked,
  ownTeamRules,
} from './towerTeams';

export type TeamPlace = UiOf<'Arena/tower_place'>;

/** Pages of `c_state` for a team in the tower. */
enum PlacePage {
  OTHER_TEAM = 0,
  OWN_TEAM = 3,
}

/** Pages of `c_state` in the list of the player's teams. */
enum OwnTeamPage {
  EMPTY = 1,
  LOCKED,
  IN_TOWER,
  IN_RESERVE,
}

/** Shows the team at a position of the tower by its first hero, the condition for its heroes, and its owner's name. */
export function drawOccupant(place: TeamPlace, occupant: Occupant): void {
  const isPlayer = isTeam(occupant);
  const isOwn = isOwnTeam(occupant);
  place.setPage('c_state', isOwn ? PlacePage.OWN_TEAM : PlacePage.OTHER_TEAM);
  showHero(place.getChild('slot'), isPlayer ? occupant.first : occupant.icon);
  place.getChild('com_job').setPage('c_state', pageOfCondition(conditionOf(occupant)));
  const name = place.getChild('text_PlayerName');
  name.text = ComFunConfig.getFormatName(isPlayer ? occupant.brief : '', occupant.name);
  name.color = isOwn ? GameDataConfig.RGB_C_Yellow : GameDataConfig.RGB_C_CREAM;
}

/** Draws a team in the list of the player's teams, which are numbered from 1. */
export function drawOwnTeam(item: UiOf<'Arena/tower_own'>, index: number, team: TowerTeam | undefined): void {
  const isLocked = isTeamLocked(index);
  item.name = `team_${index}`;
  const placedPage = team?.layer === RESERVE ? OwnTeamPage.IN_RESERVE : OwnTeamPage.IN_TOWER;
  const openPage = team?.first ? placedPage : OwnTeamPage.EMPTY;
  item.setPage('c_state', isLocked ? OwnTeamPage.LOCKED : openPage);
  item.getChild('com_job').setPage('c_state', conditionPage(index));
  item.getChild('text_lock').text = TemplateReader.getLanguageById2(
    Text.OPENS_FROM_LEVEL,
    ownTeamRules()[index - 1].level,
  );
  item.getChild('text_num').text = TemplateReader.getLanguageById2(Text.LAYER, team?.layer ?? 0);
  showHero(item.getChild('slot'), isLocked ? 0 : (team?.first ?? 0));
}

/** Shows a hero in a slot; 0 empties it. */
function showHero(slot: UiOf<'Common/Com_Slot_Default'>, hero: number): void {
  if (hero) ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_HERO}:${hero}:1`, false).setOnClick(false);
  else ComSlot.clear(slot);
}
