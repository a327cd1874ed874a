import { BattleType } from '../../core/BattleType';
import { cleanName } from '../../core/cleanName';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { leftButtonAnswer } from '../../core/leftButtonAnswer';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SentTexts } from '../../core/SentTexts';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';
import { MessageBox } from '../../ui/widgets/MessageBox';
import { HeroData } from '../heroes/HeroData';
import { HeroTeamLogic } from './HeroTeamLogic';
import { placeOfGroup } from './HeroTeamParam';
import { isFullTeamRequired, isStrongestTeamRequired } from './teamChoice';
import { battleOf, placedHeroes, type TeamDraft } from './teamDraft';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { MessageBoxData, APPLIES_ALSO_ON_CANCEL } from '../../ui/widgets/MessageBoxData';
import { TroopFamily } from '../troops/heroTroops';
import { officerTeamId, battleTypeOf } from './teamRules';
import { HeroState } from '../../citywar/HeroState';

const NO_HEROES_TEXT = 108214;
const WRONG_NUMBER_TEXT = 105363;
const NO_TROOPS_LED_TEXT = 201213;
const MORE_FIT_IN_TEXT = 105635;
const STRONGER_TEAM_TEXT = 105640;
const MUCH_WEAKER_TEXT = 105641;
const GROUP_NAME_TEXT = 105291;
const REFUSED_SOUND = 110;
const WEAK_SHARE_SETTING = 701019;
const MAX_NAME_LENGTH = 5;
/** Levels of the player at which he is warned of much stronger enemies. */
const FIRST_WARNED_LEVEL = 13;
const LAST_WARNED_LEVEL = 40;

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
  const canSave = isTutorial || (mayFight(team, ids) && !warnOfMissingTroops(team) && !refuseWeakTeam(team));
  if (!canSave || warnOfStrongEnemy(team)) return;
  if (foodOf(team)) floatFood(team);
  onComplete(team, ids);
}

/** The player ignores a warning: does not show it again while the window is open, and continues. */
function confirmWarning(team: TeamWindow, warning: 'isJumpBindArmy' | 'isJumpPower'): void {
  team.m_saveParam[warning] = true;
  onClickSave(team);
}

/**
 * Whether the team may fight: it has the right number of heroes and enough food, and keeps the rules. If not, a message
 * tells the player the reason.
 */
function mayFight(team: TeamDraft, ids: readonly number[]): boolean {
  const { m_nMinHeroValue: least, m_nMaxHeroValue: most, m_banLogic: rules } = team;
  const count = placedHeroes(team).length;
  if (count < least) {
    if (count) prompt(WRONG_NUMBER_TEXT, count, least);
    else prompt(NO_HEROES_TEXT);
    return false;
  }
  const lacksFood = CharData.armyFood < foodOf(team);
  if (count > most) prompt(WRONG_NUMBER_TEXT, count, most);
  else if (lacksFood) showFoodSources(team);
  else if (rules && !rules.checkTeam(ids, team.m_mapHeroPotential))
    prompt(team.m_param.strBanTip || Text.AGAINST_RULES);
  else return true;
  QF_SoundManager.playOtherSound(REFUSED_SOUND);
  return false;
}

/**
 * Warns the player if an idle hero of the team leads no troops although some are free. He can choose troops or fight
 * anyway. Returns whether the warning was opened.
 */
function warnOfMissingTroops(team: TeamWindow): boolean {
  const isWarnedBattle = [BattleType.COMBAT_TYPE_ZX, BattleType.COMBAT_TYPE_FB_YXSL].includes(battleOf(team));
  const wasIgnored = team.m_saveParam.isJumpBindArmy;
  if (!isWarnedBattle || wasIgnored) return false;
  const lacksTroops = placedHeroes(team).some(({ heroState, itArmy }) => heroState === HeroState.NORMAL && !itArmy);
  // `HeroGetArmyNum` stores the family of the strongest troops that a free hero could lead.
  const freeTroops = { Job: 0 };
  if (!lacksTroops || !HeroData.HeroGetArmyNum(freeTroops)) return false;
  openWarning(team, NO_TROOPS_LED_TEXT, {
    state: MessageBoxKind.QUESTION,
    okHandler: Callback.of(null, chooseTroops, [team, freeTroops.Job]),
    ...leftButtonAnswer(Text.GO_ON, Callback.of(null, confirmWarning, [team, 'isJumpBindArmy'])),
  });
  return true;
}

/** Opens the page of a hero of the team who can lead troops of this family. */
function chooseTroops(team: TeamWindow, family: TroopFamily): void {
  const selectedHero = family === TroopFamily.CLOSE_COMBAT ? { selectTopJobPt: 1 } : { selectTopBackPt: 1 };
  openPanel(PanelManageIdx.HERO_CAMP_UI, {
    getHeroArray: placedHeroes(team).map((hero) => hero.id),
    isShowBindArmyAni: true,
    ...selectedHero,
  });
}

/**
 * Refuses a team in the first battles if the player can easily set up a better one. Returns whether it was refused.
 */
function refuseWeakTeam(team: TeamWindow): boolean {
  const recommendedTeam = team.m_aryRecommendTeam;
  const count = placedHeroes(team).length;
  const canAddHeroes = count < team.m_nMaxHeroValue && count < recommendedTeam.length;
  if (isFullTeamRequired(team) && canAddHeroes) {
    openWarning(team, MORE_FIT_IN_TEXT, { state: MessageBoxKind.NOTICE });
    return true;
  }
  if (!isStrongestTeamRequired(team)) return false;
  const highestPower = HeroData.getTeamPower(recommendedTeam.map(HeroData.getHeroById));
  const isStrongest = powerOf(team) >= highestPower;
  if (isStrongest) return false;
  openWarning(team, STRONGER_TEAM_TEXT, { state: MessageBoxKind.NOTICE });
  return true;
}

/** Before a campaign battle, warns the player of a much stronger enemy. Returns whether the warning was opened. */
function warnOfStrongEnemy(team: TeamWindow): boolean {
  if (battleOf(team) !== BattleType.COMBAT_TYPE_ZX || team.m_saveParam.isJumpPower) return false;
  const lowestLevel = Math.min(...placedHeroes(team).map((hero) => hero.lv));
  const weakestHero = placedHeroes(team).find((hero) => hero.lv === lowestLevel);
  const onContinue = Callback.of(null, confirmWarning, [team, 'isJumpPower']);
  return isShowPowerMB(powerOf(team), team.m_param.nEnemyPower, weakestHero?.id ?? 0, team.panelID, onContinue);
}

/**
 * Opens a warning that a tap beside it does not close. Otherwise a quick second tap on the OK button would close it
 * unread.
 */
function openWarning(team: TeamWindow, text: TextId, box: Partial<MessageBoxData> & { state: MessageBoxKind }): void {
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    content: TemplateReader.getLanguageById(text),
    PanelId: team.panelID,
    IsMaskClick: false,
    ...box,
  });
}

/**
 * Warns the player of a much stronger enemy. He can strengthen his weakest hero, or fight anyway (`onContinue`).
 * Returns whether the warning was opened.
 */
export function isShowPowerMB(
  power: number,
  enemyPower: number,
  weakestHeroId = 0,
  askingPanelId = 0,
  onContinue: Callback | null = null,
): boolean {
  if (!mustWarnOfPower(power, enemyPower)) return false;
  const strengthenHero = () => openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: weakestHeroId });
  return openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.HIDEABLE_QUESTION,
    popupID: MessageBoxID.HERO_TEAM_POWER,
    noLongerType: APPLIES_ALSO_ON_CANCEL,
    PanelId: askingPanelId,
    IsMaskClick: false,
    content: TemplateReader.getLanguageById(MUCH_WEAKER_TEXT),
    okHandler: Callback.of(null, strengthenHero),
    ...leftButtonAnswer(Text.GO_ON, onContinue),
  });
}

/** Whether the enemy is much stronger, and the player has a level at which this is worth a warning. */
function mustWarnOfPower(power: number, enemyPower: number): boolean {
  const isWarnedLevel = CharData.lv >= FIRST_WARNED_LEVEL && CharData.lv <= LAST_WARNED_LEVEL;
  const isSwitchedOff = MessageBox.IsPopupHide(MessageBoxID.HERO_TEAM_POWER);
  if (isSwitchedOff || SysGameConfig.GUIDE_ONGOING || !isWarnedLevel) return false;
  return enemyPower > 0 && power < enemyPower * numberSetting(WEAK_SHARE_SETTING);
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

/** Shortens the name that the player has typed for a troop group, and removes forbidden words. */
function checkedGroupName(team: TeamDraft, name: string): string {
  const defaultName = groupName(team);
  // The default name may be longer than a typed one.
  if (name === defaultName) return name;
  const allowedName = cleanName(TemplateReader.filterDirtyWords(name));
  return [...allowedName].slice(0, MAX_NAME_LENGTH).join('') || defaultName;
}

const uidsByPlace = (team: TeamWindow): number[] => team.board.map((hero) => hero?.uid ?? -1);

/** Keeps the window open until the server has received the troop group. */
export function closeWhenGroupArrives(team: TeamWindow): void {
  const sentGroup = placeOfGroup(team.m_param.nGroupUID);
  const shownGroup = () => [team.view.getChild('text_name').text, ...uidsByPlace(team)];
  SentTexts.closeOnArrival(team, sentGroup, shownGroup);
}

export const powerOf = (team: TeamDraft): number => HeroData.getTeamPower(placedHeroes(team));

export function foodOf(team: TeamDraft): number {
  return HeroData.getCombatNeedFood(placedHeroes(team).length, battleOf(team));
}

export function showFoodSources(team: TeamDraft): void {
  openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
    itemID: GameDataConfig.RESOURCE_ID_FOOD,
    demandNum: foodOf(team),
  });
}

/** Shows the food that the battle costs. The number floats up and disappears. */
function floatFood(team: TeamWindow): void {
  const { x, y } = team.view.getChild('foodstuff').localToStage();
  CommonLabelController.addController({
    strConName: 'com_iconlabel',
    strTxName: 'up',
    x,
    y,
    mapParam: { itemURL: ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_FOOD), itemValue: `-${foodOf(team)}` },
  });
}

/** Name of the edited troop group. A new group gets a numbered name. */
export function groupName(team: TeamDraft): string {
  const groups = ManageBasis.PlayerGroupsData;
  const editedGroup = team.m_param.nGroupUID > 0 ? groups?.getGroupsByUID(team.m_param.nGroupUID) : null;
  const nextNumber = (groups?.getGroupsArray().length ?? 0) + 1;
  return editedGroup?.strName || `${TemplateReader.getLanguageById(GROUP_NAME_TEXT)}${nextNumber}`;
}
