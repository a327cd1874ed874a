import { ChatLogic } from '../../social/ChatLogic';
import { ChatTypeInterface } from '../../social/ChatTypeInterface';
import { ChatLink } from '../../social/chatLinks';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { splitList } from '../../core/splitList';
import { CharData } from '../../player/CharData';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { BattleType } from '../../core/BattleType';
import { Callback } from '../../engine/Callback';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { LegionData } from '../../legion/LegionData';
import { isWarTime } from '../../legion/territory/cityActions';
import { type Reply } from '../../proto/Proto';
import { FunctionMissionData } from '../../tasks/FunctionMissionData';
import { Side } from '../../worldmap/cityRules';
import { CityWarLogic, NpcAttack } from '../CityWarLogic';
import { HeroState } from '../HeroState';
import { PlayerGroupsData } from '../PlayerGroupsData';
import { CityWarButtons, type OneSide } from './CityWarButtons';
import { type CityWarData, TutorialWar } from './CityWarData';
import { canJoinCrusade, isCrusade } from './crusadeWar';
import { attackRefusal, ATTACKS_ALREADY_TEXT, attackWarning, isAtWar, sideRefusal } from './joining';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { TroopsTab } from '../../core/panelTabs';
import type { CityWarDialog } from './CityWarDialog';

const SAYS_ATTACK_TEXT = 1001025;
const SAYS_DEFEND_TEXT = 1001026;
/** Hero who speaks the advice in the dialogue window. */
const ADVISER_HERO = 1019;
/** Value of `citybt` if no side was suggested to the player. */
export const NO_SUGGESTION = -1;
const OTHERS_CITY_TEXT = 503063;
const NO_RETREAT_TEXT = 2515;
const ASK_ATTACKERS_TEXT = 106102;
const ASK_DEFENDERS_TEXT = 106103;
/** Id of the mission that unlocks the automatic city war. */
const AUTO_WAR_MISSION = 1011;
/** Argument of `Callback.of`: the callback can run more than once. */
const CAN_BE_REPEATED = false;

/** Links in the legion's chat that call its members to a war. */
const CALLS_TO_WAR: readonly number[] = [ChatLink.CALL_TO_ATTACK, ChatLink.CALL_TO_DEFENCE];

/**
 * Sends the player's groups into a war, revives them, calls them back, and calls his legion to help. `onClickDeploy` and `onClickRetreatAll` check
 * whether that is possible now, and open the window in which he chooses a group. `CommonGroupDispatch`, that window, sends
 * the request.
 */
export class CityWarOrders {
  /** Side to which the chosen group is sent. */
  dispatchType = 0;
  /** Whether the player has opened the dispatch window to revive fallen groups, not to send new ones. */
  private choosesFallen = false;

  constructor(
    private readonly scene: Pick<CityWarDialog, 'cityId' | 'cityData' | 'citybt'>,
    private readonly buttons: CityWarButtons,
  ) {}

  private get war(): CityWarData {
    return CityWarLogic.cityWarData!;
  }

  /** Lets the player send groups to a side, or shows him why he cannot. */
  onClickDeploy(side: Side): void {
    const isTutorial = this.war.guideState === TutorialWar.WAITING;
    if (isTutorial) {
      // Defenders get no warnings, which would disturb the tutorial. The group attacks nevertheless, see `CityWarSim`.
      this.reqOpenDispatchPanel(Side.DEFENCE);
      guideDone();
    } else if (this.canJoin(side)) this.reqOpenDispatchPanel(side);
  }

  /** Whether the player can send groups to a side. If not, a prompt or the adviser tells him why. */
  private canJoin(side: Side): boolean {
    const { war } = this;
    const { cityId, cityData } = this.scene;
    // Both functions show a prompt if the answer is no.
    const isPossibleNow = isCrusade(war) ? canJoinCrusade(cityId, cityData, side, war.myType) : isWarTime();
    if (!isPossibleNow) return false;

    const npcAttack = CityWarLogic.geNpcAtkState(war, TimeUtil.curStimeStamp);
    const refusal = this.refusalOf(side, npcAttack);
    if (refusal) {
      prompt(refusal);
      return false;
    }

    // During a season, only the city's own legion defends it against an NPC army.
    const isDefenceAgainstNpcs = side === Side.DEFENCE && npcAttack >= NpcAttack.SOON;
    const otherOwner =
      cityData?.isPlayerCity() && !cityData.isMyLegion()
        ? LegionData.getLegionSimpleInfo(cityData.m_nLegionID)
        : undefined;
    if (isDefenceAgainstNpcs && otherOwner && ManageBasis.CrossServerLogic?.isCrossService()) {
      prompt(OTHERS_CITY_TEXT, otherOwner.strName);
      return false;
    }

    if (this.adviserObjects(side, npcAttack)) return false;
    // A defender who wants to attack was refused above, so this can only be an attacker.
    const isOnOtherSide = !!war.myType && war.myType !== side;
    if (isOnOtherSide) prompt(ATTACKS_ALREADY_TEXT);
    return !isOnOtherSide;
  }

  /** Id of the text that explains why the player cannot join a side; null if he can. */
  private refusalOf(side: Side, npcAttack: NpcAttack): TextId | null {
    const { war } = this;
    const { cityData } = this.scene;
    const attackersRefusal = side === Side.ATTACK ? attackRefusal(war, cityData, npcAttack) : null;
    if (attackersRefusal) return attackersRefusal;
    const hasJoined = !!war.myType;
    // `canJoin` has already checked the rules of crusades.
    if (hasJoined || isCrusade(war)) return null;
    return sideRefusal(side, cityData);
  }

  /**
   * If the player was sent here to join one side and chooses the other, an adviser (a hero in a dialogue window)
   * objects once. Returns whether he has objected.
   */
  private adviserObjects(side: Side, npcAttack: NpcAttack): boolean {
    const suggestedSide = this.scene.citybt;
    if (suggestedSide === NO_SUGGESTION) return false;
    // The suggestion counts only for the player's first choice.
    this.scene.citybt = NO_SUGGESTION;
    const objection = this.objectionTo(side, suggestedSide, npcAttack);
    if (!objection) return false;
    openPanel(PanelManageIdx.GUIDE_DIALOG_TALK, {
      heroid: ADVISER_HERO,
      talk: TemplateReader.getLanguageById(objection),
      isNeedClosk: true,
    });
    return true;
  }

  /** Id of the text with which the adviser objects to the side that the player has chosen; 0 if he does not object. */
  private objectionTo(side: Side, suggestedSide: number, npcAttack: NpcAttack): TextId {
    if (suggestedSide === Side.ATTACK && side === Side.DEFENCE)
      return this.buttons.isUsable(Side.DEFENCE) ? SAYS_ATTACK_TEXT : 0;
    if (suggestedSide === Side.DEFENCE && side === Side.ATTACK)
      return this.buttons.isUsable(Side.ATTACK) ? SAYS_DEFEND_TEXT : 0;
    const isInDanger = isAtWar(this.scene.cityData) || npcAttack >= NpcAttack.SOON;
    return side === Side.DEFENCE && !isInDanger ? SAYS_ATTACK_TEXT : 0;
  }

  /** Lets the player choose a group for a side. Attackers may have to confirm a warning first. */
  private reqOpenDispatchPanel(side: Side): void {
    this.dispatchType = side;
    const { cityId, cityData } = this.scene;
    const warning = side === Side.ATTACK ? attackWarning(cityId, cityData, this.war) : null;
    const okHandler = Callback.of(null, () => this.getAvailableHeroInfo());
    if (warning)
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, { state: MessageBoxKind.HIDEABLE_QUESTION, ...warning, okHandler });
    else this.getAvailableHeroInfo();
  }

  /** Opens the window in which the player chooses a group to send to `dispatchType`, or a fallen group to revive. */
  getAvailableHeroInfo(revive = false): void {
    this.choosesFallen = revive;
    openPanel(PanelManageIdx.COMMON_GROUP_DISPATCH, {
      nType: HeroState.CITY_WAR,
      nFormationID: BattleType.COMBAT_TYPE_GCZ,
      strTypeParam: `${this.scene.cityId},${this.dispatchType}`,
      isLocationRebirth: revive,
    });
  }

  /**
   * Opens the window in which the player chooses single heroes, for servers that take heroes instead of a group.
   * `revivedHeroStr`: how often each hero was revived, "uid_times,…".
   */
  openDispatchPanel({ revivedHeroStr }: Reply<'ProtoCityWar_CityWarGetHeroStateReq'>): void {
    const revivals = new Map(
      splitList(revivedHeroStr).map((entry) => entry.split('_').map(Number) as [number, number]),
    );
    const aryHero = heroCandidates();
    for (const hero of aryHero) hero.nRebirthValue = revivals.get(hero.heroData.uid) || 0;
    const send = (uidsByPosition: number[]) => {
      const isTaken = (uid: number) => uid > 0;
      CityWarLogic.dispatchGroup(this.dispatchType, uidsByPosition.filter(isTaken).join(','));
    };
    openPanel(PanelManageIdx.HERO_TEAM_WND, {
      nCityID: this.scene.cityId,
      nFormationID: BattleType.COMBAT_TYPE_GCZ,
      isOnlyTeamRebirth: this.choosesFallen,
      aryHero,
      hCallback: Callback.of(null, send, [], CAN_BE_REPEATED),
    });
  }

  /**
   * The player taps the button that brings his groups back: before the battle it withdraws the waiting ones, during the
   * battle it revives the fallen ones.
   */
  onClickRetreatAll(side: OneSide): void {
    if (this.buttons.revives(side)) {
      this.dispatchType = side;
      const revive = true;
      this.getAvailableHeroInfo(revive);
    } else if (isAtWar(this.scene.cityData)) prompt(NO_RETREAT_TEXT);
    else
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById(side === Side.ATTACK ? ASK_ATTACKERS_TEXT : ASK_DEFENDERS_TEXT),
        okHandler: Callback.of(this, this.retreatCommit, [side]),
      });
  }

  private retreatCommit(side: Side): void {
    const lines = side === Side.ATTACK ? this.war.atkLines : this.war.defLines;
    const ownGroups = lines.flatMap(({ myGroup }) => myGroup);
    for (const [uid] of ownGroups) CityWarLogic.retreatSingleGroup(Number(uid));
  }

  /** Calls the members of the legion to this war by a message in the legion's chat. */
  onClickAssembly(side: Side): void {
    ChatLogic.sendChatLinkInfo({
      chatLinkID: side === Side.ATTACK ? ChatLink.CALL_TO_ATTACK : ChatLink.CALL_TO_DEFENCE,
      strChannel: ChatTypeInterface.CHAT_TYPE_LEGION,
      linkValue: String(this.scene.cityId),
    });
  }

  /** Opens the window that sends groups to this city automatically. */
  autoSet(): void {
    if (!PlayerGroupsData.isAutoCWOpen()) {
      // The mission shows the player how to unlock the automatic city war.
      if (FunctionMissionData.inst.mapMission.has(AUTO_WAR_MISSION))
        openPanel(PanelManageIdx.FUNCTION_MISSION_DETAIL, { funId: AUTO_WAR_MISSION });
      else FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.TROOPS_AUTO_CW);
      return;
    }
    // The player must claim the collected rewards first.
    if (PlayerGroupsData.AutoCWRewardMax) {
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById(Text.AUTOMATIC_REWARDS_FULL),
        okHandler: Callback.of(null, () =>
          openPanel(PanelManageIdx.FORCE_MAIN, { tab: TroopsTab.AUTOMATIC_CITY_WARS }),
        ),
      });
      return;
    }
    // Stored for each player: when he has last opened this window.
    ComFunConfig.SaveLocalUserData(GameDataConfig.GAME_STORAGE_CITYWAR_AUTO_TIPS, CharData.time);
    openPanel(PanelManageIdx.FORCE_AUTO_CITY, {
      groupsArr: PlayerGroupsData.inst.cityWarGroups,
      optionalCityId: this.scene.cityId,
    });
  }
}

/**
 * Time of the last call to the war for a city in the legion's chat; 0 if there is none. `warStart`: earlier messages may
 * belong to the previous war for this city. All times are server times in seconds.
 */
export function lastCallTo(cityId: number, warStart: number): number {
  const messages = ChatLogic.data.getTypeData(ChatTypeInterface.CHAT_TYPE_LEGION);
  const calls = messages.filter(
    ({ nLinkID, strLinkValue, nChatTimestamp }) =>
      CALLS_TO_WAR.includes(nLinkID) && strLinkValue === String(cityId) && nChatTimestamp >= warStart,
  );
  return Math.max(0, ...calls.map(({ nChatTimestamp }) => nChatTimestamp));
}
