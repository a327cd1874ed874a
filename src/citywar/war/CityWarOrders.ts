import { ADVISER_HERO } from '../../core/adviserHero';
import { guideDone } from '../../core/guide';
import { splitList } from '../../core/splitList';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { type TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { BattleType } from '../../core/BattleType';
import { Callback } from '../../engine/Callback';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { isWarTime } from '../../legion/territory/cityActions';
import { type Reply } from '../../proto/Proto';
import { Side } from '../../worldmap/cityRules';
import { CityWarLogic, NpcAttack } from '../CityWarLogic';
import { HeroState } from '../HeroState';
import { CityWarButtons, type OneSide } from './CityWarButtons';
import { type CityWarData, TutorialWar } from './CityWarData';
import { canJoinCrusade, isCrusade } from './crusadeWar';
import { ATTACKS_ALREADY_TEXT, attackWarning, isAtWar, joinRefusal } from './joining';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import type { CityWarDialog } from './CityWarDialog';

const SAYS_ATTACK_TEXT = 1001025;
const SAYS_DEFEND_TEXT = 1001026;
/** Value of `citybt` if no side was suggested to the player. */
export const NO_SUGGESTION = -1;
const NO_RETREAT_TEXT = 2515;
const ASK_ATTACKERS_TEXT = 106102;
const ASK_DEFENDERS_TEXT = 106103;
/** Argument of `Callback.of`: the callback can run more than once. */
const CAN_BE_REPEATED = false;

/**
 * Sends the player's groups into a war (`onClickDeploy`), and revives or withdraws them (`onClickRetreatAll`). To send or
 * revive a group, he chooses it in the window `CommonGroupDispatch`, which then sends the request.
 */
export class CityWarOrders {
  /** Side to which the chosen group is sent. Set by a tap on a button of the side, before `getAvailableHeroInfo`. */
  dispatchType = 0;
  /**
   * Whether the player is reviving fallen groups, not sending new ones. Set by `getAvailableHeroInfo` for
   * `openDispatchPanel`.
   */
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
    const { war, scene } = this;
    const { cityId, cityData, citybt: suggestedSide } = scene;
    if (war.guideState === TutorialWar.WAITING) {
      // Defenders get no warnings, which would disturb the tutorial. The group attacks nevertheless, see `CityWarSim`.
      this.reqOpenDispatchPanel(Side.DEFENCE);
      guideDone();
      return;
    }
    // Both functions show a prompt if the answer is no.
    const isPossibleNow = isCrusade(war) ? canJoinCrusade(cityId, cityData, side, war.myType) : isWarTime();
    if (!isPossibleNow) return;
    const npcAttack = CityWarLogic.geNpcAtkState(war, TimeUtil.curStimeStamp);
    const refusal = joinRefusal(side, war, cityData, npcAttack);
    if (refusal) {
      prompt(refusal.text, refusal.legion);
      return;
    }

    // If the player was sent here to join one side and chooses the other, an adviser objects. The suggestion counts only
    // for his first choice.
    scene.citybt = NO_SUGGESTION;
    const objection = suggestedSide === NO_SUGGESTION ? 0 : this.objectionTo(side, suggestedSide, npcAttack);
    if (objection) {
      openPanel(PanelManageIdx.GUIDE_DIALOG_TALK, {
        heroid: ADVISER_HERO,
        talk: TemplateReader.getLanguageById(objection),
        isNeedClosk: true,
      });
      return;
    }
    // A defender who wants to attack was refused above, so this can only be an attacker.
    const isOnOtherSide = !!war.myType && war.myType !== side;
    if (isOnOtherSide) prompt(ATTACKS_ALREADY_TEXT);
    else this.reqOpenDispatchPanel(side);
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

  /**
   * Opens the window in which the player chooses a group to send to `dispatchType`, or a fallen group to revive. Despite
   * its name, requests and returns nothing.
   */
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
   * Called by the reply of servers that take single heroes instead of a group: opens the window in which he chooses them.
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
}
