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
import type { HeroDataClass } from '../heroes/HeroDataClass';
import { HeroTeamLogic } from './HeroTeamLogic';
import { placeOfGroup } from './HeroTeamParam';
import { isFullTeamRequired, isStrongestTeamRequired } from './teamChoice';
import { battleOf, placedHeroes, type TeamDraft } from './teamDraft';
import { MessageBoxKind } from '../../core/MessageBoxKind';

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
const WARNED_LEVELS = [13, 40];

const WITH_CHOICE = 1;
const WITHOUT_CHOICE = 2;
const CLOSE_COMBAT = 1;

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
  if (battleOf(team) === BattleType.COMBAT_TYPE_LEGION_TASK) {
    passTeamOn(team);
    return;
  }
  const ids = team.board.map((hero) => hero?.id ?? 0);
  if (SysGameConfig.GUIDE_ONGOING) {
    if (!LATER_STEPS.includes(SysGameConfig.GUIDE_ACTION))
      GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
  } else if (!mayFight(team, ids) || warnBeforeBattle(team)) return;
  if (battleOf(team) === BattleType.COMBAT_TYPE_ZX && !team.m_saveParam.isJumpPower) {
    const weakest = placedHeroes(team).reduce<HeroDataClass | null>(
      (low, hero) => (!low || hero.lv < low.lv ? hero : low),
      null,
    );
    const onContinue = Callback.of(null, confirmWarning, [team, 'isJumpPower']);
    if (isShowPowerMB(powerOf(team), team.m_param.nEnemyPower, weakest?.id ?? 0, team.panelID, onContinue)) return;
  }
  if (foodOf(team) && battleOf(team) !== BattleType.COMBAT_TYPE_LS && battleOf(team) !== BattleType.COMBAT_TYPE_JJCDEF)
    floatFood(team);
  onComplete(team, ids);
}

function confirmWarning(team: TeamWindow, warning: 'isJumpBindArmy' | 'isJumpPower'): void {
  team.m_saveParam[warning] = true;
  onClickSave(team);
}

/** Whether the team may fight. If not, a message tells the player the reason. */
function mayFight(team: TeamDraft, ids: readonly number[]): boolean {
  const count = placedHeroes(team).length;
  if (count < team.m_nMinHeroValue) {
    if (count) prompt(WRONG_NUMBER_TEXT, count, team.m_nMinHeroValue);
    else prompt(NO_HEROES_TEXT);
    return false;
  }
  const refuse = (text: TextId | string, ...values: unknown[]) => {
    prompt(text, ...values);
    QF_SoundManager.playOtherSound(REFUSED_SOUND);
    return false;
  };
  if (count > team.m_nMaxHeroValue) return refuse(WRONG_NUMBER_TEXT, count, team.m_nMaxHeroValue);
  if (CharData.armyFood < foodOf(team)) {
    showFoodSources(team);
    QF_SoundManager.playOtherSound(REFUSED_SOUND);
    return false;
  }
  if (team.m_banLogic && !team.m_banLogic.checkTeam(ids, team.m_mapHeroPotential))
    return refuse(team.m_param.strBanTip || Text.AGAINST_RULES);
  return true;
}

/** Warns the player before the battle if the team can be improved. Returns whether a warning was opened. */
function warnBeforeBattle(team: TeamWindow): boolean {
  const inCampaign = battleOf(team) === BattleType.COMBAT_TYPE_ZX;
  const freeTroops = { Job: 0 };
  if (
    !team.m_saveParam.isJumpBindArmy &&
    (inCampaign || battleOf(team) === BattleType.COMBAT_TYPE_FB_YXSL) &&
    placedHeroes(team).some((hero) => !hero.heroState && !hero.itArmy) &&
    HeroData.HeroGetArmyNum(freeTroops)
  ) {
    const selector = freeTroops.Job === CLOSE_COMBAT ? { selectTopJobPt: 1 } : { selectTopBackPt: 1 };
    const toTroops = () =>
      openPanel(PanelManageIdx.HERO_CAMP_UI, {
        getHeroArray: placedHeroes(team).map((hero) => hero.id),
        isShowBindArmyAni: true,
        ...selector,
      });
    openWarning(
      team,
      WITH_CHOICE,
      NO_TROOPS_LED_TEXT,
      Callback.of(null, toTroops),
      Callback.of(null, confirmWarning, [team, 'isJumpBindArmy']),
    );
    return true;
  }
  const recommendedTeam = team.m_aryRecommendTeam;
  const count = placedHeroes(team).length;
  if (isFullTeamRequired(team) && count < team.m_nMaxHeroValue && count < recommendedTeam.length) {
    openWarning(team, WITHOUT_CHOICE, MORE_FIT_IN_TEXT);
    return true;
  }
  if (!isStrongestTeamRequired(team)) return false;
  const possible = HeroData.getTeamPower(recommendedTeam.map(HeroData.getHeroById));
  if (powerOf(team) >= possible) return false;
  openWarning(team, WITHOUT_CHOICE, STRONGER_TEAM_TEXT);
  return true;
}

/**
 * Opens a warning that a tap beside it does not close. Otherwise a quick second tap on the OK button would close it
 * unread.
 */
function openWarning(
  team: TeamWindow,
  state: number,
  content: TextId,
  okHandler: Callback | null = null,
  onContinue: Callback | null = null,
): void {
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state,
    content: TemplateReader.getLanguageById(content),
    PanelId: team.panelID,
    IsMaskClick: false,
    okHandler,
    ...leftButtonAnswer(Text.GO_ON, onContinue),
  });
}

/** Warns the player of a much stronger enemy. Returns whether the warning was opened. */
export function isShowPowerMB(
  power: number,
  enemyPower: number,
  weakest = 0,
  panelId = 0,
  onContinue: Callback | null = null,
): boolean {
  const popupID = MessageBoxID.HERO_TEAM_POWER;
  const level = CharData.lv;
  if (
    MessageBox.IsPopupHide(popupID) ||
    SysGameConfig.GUIDE_ONGOING ||
    level < WARNED_LEVELS[0] ||
    level > WARNED_LEVELS[1]
  )
    return false;
  if (!(enemyPower > 0) || power >= enemyPower * numberSetting(WEAK_SHARE_SETTING)) return false;
  return openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.HIDEABLE_QUESTION,
    popupID,
    noLongerType: 1,
    PanelId: panelId,
    IsMaskClick: false,
    content: TemplateReader.getLanguageById(MUCH_WEAKER_TEXT),
    okHandler: Callback.of(null, () => openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: weakest })),
    ...leftButtonAnswer(Text.GO_ON, onContinue),
  });
}

export function onComplete(team: TeamWindow, ids: readonly number[]): void {
  if (!team.m_temFormation || KEEP_OWN_TEAMS.includes(battleOf(team))) {
    passTeamOn(team);
    return;
  }
  const strHeroList = ids.map((id) => (id ? HeroData.HeroIdToUId(id) : -1)).join(',');
  team.m_saveParam.sent = strHeroList;
  const officer = battleOf(team) === BattleType.COMBAT_TYPE_OFFICER;
  HeroTeamLogic.sendSaveHeroTeam({
    formationID: officer ? 1000 * battleOf(team) + team.m_param.nGroupUID + 1 : battleOf(team),
    strHeroList,
  });
  if (
    battleOf(team) === BattleType.COMBAT_TYPE_JJC &&
    !HeroTeamLogic.getHeroTeam(BattleType.COMBAT_TYPE_JJCDEF).some(Boolean)
  ) {
    HeroTeamLogic.sendSaveHeroTeam({ formationID: BattleType.COMBAT_TYPE_JJCDEF, strHeroList });
  }
}

/**
 * Handles the event that a team was saved. Without a waiting request the reply belongs to another window, or to this
 * one before it was reopened.
 */
export function eventHeroTeamUpdate(team: TeamWindow, key: number): void {
  const { sent } = team.m_saveParam;
  if (!sent) return;
  const officerTeam =
    battleOf(team) === BattleType.COMBAT_TYPE_OFFICER &&
    key >= BattleType.COMBAT_TYPE_OFFICER_1 &&
    key <= BattleType.COMBAT_TYPE_OFFICER_5;
  if (key !== battleOf(team) && !officerTeam) return;
  team.m_saveParam.sent = '';
  // The player has changed the team since the request: save it again.
  if (uidsByPlace(team).join() !== sent) onClickSave(team);
  else passTeamOn(team);
}

/** Passes the team to the feature that opened the window. */
function passTeamOn(team: TeamWindow): void {
  const { hCallback, isSaveAutoClose, nGroupUID } = team.m_param;
  const name = team.view.getChild('text_name');
  if (hCallback) {
    if (battleOf(team) === BattleType.COMBAT_TYPE_GROUPS) {
      const defaultName = groupName(team);
      // The length is limited only for names that the player types.
      if (name.text !== defaultName)
        name.text =
          [...cleanName(TemplateReader.filterDirtyWords(name.text))].slice(0, MAX_NAME_LENGTH).join('') || defaultName;
    }
    hCallback.runWith(uidsByPlace(team), name.text, nGroupUID);
  }
  if (isSaveAutoClose) team.closeInterface();
}

const uidsByPlace = (team: TeamWindow): number[] => team.board.map((hero) => hero?.uid ?? -1);

/** Keeps the window open until the server has received the troop group. */
export function closeWhenGroupArrives(team: TeamWindow): void {
  const place = placeOfGroup(team.m_param.nGroupUID);
  SentTexts.closeOnArrival(team, place, () => [team.view.getChild('text_name').text, ...uidsByPlace(team)]);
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
  const edited = team.m_param.nGroupUID > 0 ? groups?.getGroupsByUID(team.m_param.nGroupUID) : null;
  return (
    edited?.strName || `${TemplateReader.getLanguageById(GROUP_NAME_TEXT)}${(groups?.getGroupsArray().length ?? 0) + 1}`
  );
}
