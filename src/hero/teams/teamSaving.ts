import { BattleType } from '../../core/BattleType';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { SentTexts } from '../../core/SentTexts';
import { SysGameConfig } from '../../core/SysGameConfig';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../heroes/HeroData';
import { HeroTeamLogic } from './HeroTeamLogic';
import { placeOfGroup } from './HeroTeamParam';
import { battleOf, type TeamDraft } from './teamDraft';
import { officerTeamId, battleTypeOf } from './teamRules';
import { checkedGroupName } from './troopGroupName';
import { floatFood, foodOf } from './teamFood';
import { mayFight, refuseWeakTeam, warnOfMissingTroops, warnOfStrongEnemy } from './teamChecks';

/** Battle types whose teams are saved by other features, not by the team window. */
export const KEEP_OWN_TEAMS: readonly number[] = [
  BattleType.COMBAT_TYPE_GROUPS,
  BattleType.COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY,
  BattleType.COMBAT_TYPE_TOWER,
  BattleType.COMBAT_TYPE_ZSXY_ZS,
];
/** Actions of tutorial steps that the OK button must not complete. */
const LATER_STEPS = ['fakeEmbattle', 'NoSave'];

/** The warnings that the player has already confirmed, and the team that was sent to the server. */
export class HeroTeam_SaveParam {
  isJumpBindArmy = false;
  isJumpPower = false;
  /** The team in the save request that has no reply yet. */
  sent = '';

  init(): void {
    this.isJumpBindArmy = this.isJumpPower = false;
    this.sent = '';
  }
}

/** The parts of the team window that saving needs. */
export interface TeamWindow extends TeamDraft {
  readonly m_saveParam: HeroTeam_SaveParam;
  /** Table row of the battle type. Teams are saved only if there is one. */
  readonly m_temFormation: object | undefined;
  readonly view: UiOf<'HeroTeam/HeroTeam'>;
  readonly panelID: number;
  closeInterface(): void;
}

/** Handles the OK button: checks the team, shows warnings, saves the team and passes it on. */
export function onClickSave(team: TeamWindow): void {
  // The window of the legion mission checks the team itself.
  if (battleOf(team) === BattleType.COMBAT_TYPE_LEGION_TASK) {
    passTeamOn(team);
    return;
  }
  const ids = team.board.map((hero) => hero?.id ?? 0);
  const isTutorial = SysGameConfig.GUIDE_ONGOING;
  if (isTutorial && !LATER_STEPS.includes(SysGameConfig.GUIDE_ACTION))
    GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
  // The tutorial accepts every team. Otherwise, a message or a window tells the player why the team cannot be saved.
  const canSave =
    isTutorial || (mayFight(team, ids) && !warnOfMissingTroops(team, onClickSave) && !refuseWeakTeam(team));
  if (!canSave || warnOfStrongEnemy(team, onClickSave)) return;
  if (foodOf(team)) floatFood(team);
  onComplete(team, ids);
}

/**
 * Called when the team has passed all checks. Saves it on the server; `eventHeroTeamUpdate` handles the reply. Features
 * that save their teams themselves get the team at once.
 */
export function onComplete(team: TeamWindow, ids: readonly number[]): void {
  const battle = battleOf(team);
  const isSavedByFeature = !team.m_temFormation || KEEP_OWN_TEAMS.includes(battle);
  if (isSavedByFeature) {
    passTeamOn(team);
    return;
  }
  const strHeroList = ids.map((id) => (id ? HeroData.HeroIdToUId(id) : -1)).join(',');
  team.m_saveParam.sent = strHeroList;
  // The server stores one team for each battle type, but several for the fights for city offices.
  const teamId = battle === BattleType.COMBAT_TYPE_OFFICER ? officerTeamId(team.m_param.nGroupUID) : battle;
  HeroTeamLogic.sendSaveHeroTeam({ formationID: teamId, strHeroList });

  const isForArenaAttacks = battle === BattleType.COMBAT_TYPE_JJC;
  if (!isForArenaAttacks) return;
  // The team for attacks also defends the player's rank in the arena until he has a team for that.
  const defence = BattleType.COMBAT_TYPE_JJCDEF;
  const hasDefenceTeam = HeroTeamLogic.getHeroTeam(defence).some(Boolean);
  if (!hasDefenceTeam) HeroTeamLogic.sendSaveHeroTeam({ formationID: defence, strHeroList });
}

/**
 * Handles the event that a team was saved. Without a waiting request the reply belongs to another window, or to this
 * one before it was reopened.
 */
export function eventHeroTeamUpdate(team: TeamWindow, key: number): void {
  const { sent: sentTeam } = team.m_saveParam;
  if (!sentTeam || battleTypeOf(key) !== battleOf(team)) return;
  team.m_saveParam.sent = '';
  const hasChanged = uidsByPlace(team).join() !== sentTeam;
  // The player has changed the team since the request: save it again.
  if (hasChanged) onClickSave(team);
  else passTeamOn(team);
}

/** Passes the team to the feature that opened the window. */
function passTeamOn(team: TeamWindow): void {
  const { hCallback, isSaveAutoClose, nGroupUID } = team.m_param;
  if (hCallback) {
    const name = team.view.getChild('text_name');
    if (battleOf(team) === BattleType.COMBAT_TYPE_GROUPS) name.text = checkedGroupName(team, name.text);
    hCallback.runWith(uidsByPlace(team), name.text, nGroupUID);
  }
  if (isSaveAutoClose) team.closeInterface();
}

const uidsByPlace = (team: TeamWindow): number[] => team.board.map((hero) => hero?.uid ?? -1);

/** Keeps the window open until the server has received the troop group. */
export function closeWhenGroupArrives(team: TeamWindow): void {
  const sentGroup = placeOfGroup(team.m_param.nGroupUID);
  const shownGroup = () => [team.view.getChild('text_name').text, ...uidsByPlace(team)];
  SentTexts.closeOnArrival(team, sentGroup, shownGroup);
}
