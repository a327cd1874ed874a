import { prompt } from '../../core/prompt';
import { Text, type TextId } from '../../core/texts';
import { APPLIES_ALSO_ON_CANCEL, MessageBoxData } from '../../ui/widgets/MessageBoxData';
import { BattleType } from '../../core/BattleType';
import { Callback } from '../../engine/Callback';
import { CharData } from '../../player/CharData';
import { HeroData } from '../heroes/HeroData';
import { HeroState } from '../../citywar/HeroState';
import { MessageBox } from '../../ui/widgets/MessageBox';
import { MessageBoxID } from '../../core/MessageBoxID';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type TeamDraft, battleOf, placedHeroes } from './teamDraft';
import type { TeamWindow } from './teamSaving';
import { TemplateReader } from '../../core/TemplateReader';
import { TroopFamily } from '../troops/heroTroops';
import { foodOf, powerOf, showFoodSources } from './teamFood';
import { isFullTeamRequired, isStrongestTeamRequired } from './teamChoice';
import { leftButtonAnswer } from '../../core/leftButtonAnswer';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';

// Checks before a team is saved. A message refuses a team that may not fight. A warning lets the player change the team, or
// continue: `confirmWarning` then calls `save` again.

const NO_HEROES_TEXT = 108214;
const WRONG_NUMBER_TEXT = 105363;
const NO_TROOPS_LED_TEXT = 201213;
const MORE_FIT_IN_TEXT = 105635;
const STRONGER_TEAM_TEXT = 105640;
const MUCH_WEAKER_TEXT = 105641;
const REFUSED_SOUND = 110;
const WEAK_SHARE_SETTING = 701019;
/** Levels of the player at which he is warned of much stronger enemies. */
const FIRST_WARNED_LEVEL = 13;
const LAST_WARNED_LEVEL = 40;

type Save = (team: TeamWindow) => void;

/**
 * Whether the team may fight: it has the right number of heroes and enough food, and keeps the rules. If not, a message
 * tells the player the reason.
 */
export function mayFight(team: TeamDraft, ids: readonly number[]): boolean {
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
  // Only refused teams get here.
  QF_SoundManager.playOtherSound(REFUSED_SOUND);
  return false;
}

/**
 * Warns the player if an idle hero of the team leads no troops although some are free. He can choose troops or fight
 * anyway. Returns whether the warning was opened.
 */
export function warnOfMissingTroops(team: TeamWindow, save: Save): boolean {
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
    ...leftButtonAnswer(Text.GO_ON, Callback.of(null, confirmWarning, [team, 'isJumpBindArmy', save])),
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
export function refuseWeakTeam(team: TeamWindow): boolean {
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
export function warnOfStrongEnemy(team: TeamWindow, save: Save): boolean {
  if (battleOf(team) !== BattleType.COMBAT_TYPE_ZX || team.m_saveParam.isJumpPower) return false;
  const lowestLevel = Math.min(...placedHeroes(team).map((hero) => hero.lv));
  const weakestHero = placedHeroes(team).find((hero) => hero.lv === lowestLevel);
  const onContinue = Callback.of(null, confirmWarning, [team, 'isJumpPower', save]);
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

/** The player ignores a warning: does not show it again while the window is open, and continues. */
function confirmWarning(team: TeamWindow, warning: 'isJumpBindArmy' | 'isJumpPower', save: Save): void {
  team.m_saveParam[warning] = true;
  save(team);
}
