/*
 * Carries a press on OK from the checks to the finished team. onClickSave refuses a team that
 * can't fight, shows warnings one at a time and then calls onComplete. From there the team either
 * goes straight to whoever asked for it, or is sent for saving and handed over once
 * eventHeroTeamUpdate reports the matching key. A warning that can be passed ends the press; its
 * callback sets a flag in m_saveParam and runs onClickSave from the start, so the checks are made
 * again.
 */
import { BattleType } from '../core/BattleType';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { CommonLabelController } from '../ui/widgets/CommonLabelController';
import { MessageBox } from '../ui/widgets/MessageBox';
import { HeroData } from './HeroData';
import type { HeroDataClass } from './HeroDataClass';
import { HeroTeamLogic } from './HeroTeamLogic';
import { HeroTeamRules } from './HeroTeamRules';

const NOBODY = 108214;
const WRONG_NUMBER = 105363;
const AGAINST_RULES = 700;
const NO_TROOPS_LED = 201213;
const MORE_FIT_IN = 105635;
const STRONGER_TEAM = 105640;
const MUCH_WEAKER = 105641;
const GROUP_NAME = 105291;
const REFUSED_SOUND = 110;
const WEAK_SHARE = 701019;
/**
 * In characters, applied after the words have been filtered.
 */
const LONGEST_NAME = 5;
/**
 * The hint about a stronger team stops once the highest city id is above this.
 */
const LAST_GUIDED_CITY = 14;
/**
 * Both ends belong to the range: levels 13 and 40 are warned, 12 and 41 are not.
 */
const WARNED_LEVELS = [13, 40];
const BEGINNER = 20;

/**
 * A box WITH_CHOICE gets handlers for both buttons; TOLD_ONLY passes none, so the player has to
 * press OK in the team window again.
 */
const WITH_CHOICE = 1;
const TOLD_ONLY = 2;
const CLOSE_COMBAT = 1;

/** Modes that store their teams themselves. */
export const KEEP_OWN_TEAMS: readonly number[] = [
  BattleType.COMBAT_TYPE_GROUPS,
  BattleType.COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY,
  BattleType.COMBAT_TYPE_TOWER,
  BattleType.COMBAT_TYPE_ZSXY_ZS,
];
/** Steps of the tutorial that end later than with this press. */
const LATER_STEPS = ['fakeEmbattle', 'NoSave'];

/** Warnings that the player has gone past. */
class HeroTeam_SaveParam {
  isJumpBindArmy = false;
  isJumpPower = false;

  /**
   * A passed warning stays passed until this is called.
   */
  init(): void {
    this.isJumpBindArmy = this.isJumpPower = false;
  }
}

/** What the OK button of the team window does: checks, warnings, saving and handing the team over. */
export abstract class HeroTeamSave extends HeroTeamRules {
  protected readonly m_saveParam = new HeroTeam_SaveParam();

  protected get teamPower(): number {
    const power = this.placed.reduce((sum, hero) => sum + hero.strength, 0);
    // The extra power counts only for a team with power of its own, so an empty board gives 0.
    return power > 0 ? power + HeroData.getOtherPower() : 0;
  }

  protected get food(): number {
    return HeroData.getCombatNeedFood(this.placed.length, this.type);
  }

  onClickSave(): void {
    // Legion tasks skip checks, warnings and saving.
    if (this.type === BattleType.COMBAT_TYPE_LEGION_TASK) {
      this.accept();
      return;
    }
    // Keeps all six places, with 0 for an empty one, because the position in the list is the place
    // in the formation.
    const ids = this.board.map((hero) => hero?.id ?? 0);
    // The tutorial bypasses both the checks and the warnings, so a guided press can't get stuck on
    // a message.
    if (SysGameConfig.GUIDE_ONGOING) {
      if (!LATER_STEPS.includes(SysGameConfig.GUIDE_ACTION))
        GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
    } else if (!this.mayFight(ids) || this.warn()) return;
    if (this.type === BattleType.COMBAT_TYPE_ZX && !this.m_saveParam.isJumpPower) {
      // Lowest level, not lowest strength; of several equals the one on the earliest place. The
      // warning offers to open the camp at this hero.
      const weakest = this.placed.reduce<HeroDataClass | null>(
        (low, hero) => (!low || hero.lv < low.lv ? hero : low),
        null,
      );
      const goOn = Callback.of(this, this.goPast, ['isJumpPower']);
      if (HeroTeamSave.isShowPowerMB(this.teamPower, this.m_param.nEnemyPower, weakest?.id ?? 0, this.panelID, goOn))
        return;
    }
    // Shown before onComplete, which may close the window whose foodstuff child gives the
    // position.
    if (this.food && this.type !== BattleType.COMBAT_TYPE_LS && this.type !== BattleType.COMBAT_TYPE_JJCDEF)
      this.floatFood();
    this.onComplete(ids);
  }

  private goPast(warning: 'isJumpBindArmy' | 'isJumpPower'): void {
    // Set before the new run, or the same warning would open again.
    this.m_saveParam[warning] = true;
    this.onClickSave();
  }

  /** Whether nothing keeps the team from fighting; says what does. */
  private mayFight(ids: readonly number[]): boolean {
    const count = this.placed.length;
    // Too few heroes is told without the refusal sound, and an empty board has a message of its
    // own.
    if (count < this.m_nMinHeroValue) {
      if (count) prompt(WRONG_NUMBER, count, this.m_nMinHeroValue);
      else prompt(NOBODY);
      return false;
    }
    const refuse = (text: TextId | string, ...values: unknown[]) => {
      prompt(text, ...values);
      QF_SoundManager.playOtherSound(REFUSED_SOUND);
      return false;
    };
    if (count > this.m_nMaxHeroValue) return refuse(WRONG_NUMBER, count, this.m_nMaxHeroValue);
    // Having exactly the needed food is enough. Instead of a plain message, the player is shown
    // where to get more.
    if (ManageBasis.CharData.armyFood < this.food) {
      this.showFoodSources();
      QF_SoundManager.playOtherSound(REFUSED_SOUND);
      return false;
    }
    if (this.m_banLogic && !this.m_banLogic.checkTeam(ids, this.m_mapHeroPotential))
      return refuse(this.m_param.strBanTip || AGAINST_RULES);
    return true;
  }

  /** What the player should know before the fight; true when he is told. */
  private warn(): boolean {
    const inCampaign = this.type === BattleType.COMBAT_TYPE_ZX;
    // Handed to HeroGetArmyNum to receive a second result: the return value says whether there are
    // troops, and Job is read afterwards to pick the selector.
    const free = { Job: 0 };
    if (
      !this.m_saveParam.isJumpBindArmy &&
      (inCampaign || this.type === BattleType.COMBAT_TYPE_FB_YXSL) &&
      this.placed.some((hero) => !hero.heroState && !hero.itArmy) &&
      HeroData.HeroGetArmyNum(free)
    ) {
      const selector = free.Job === CLOSE_COMBAT ? { selectTopJobPt: 1 } : { selectTopBackPt: 1 };
      const toTroops = () =>
        openPanel(PanelManageIdx.HERO_CAMP_UI, {
          getHeroArray: this.placed.map((hero) => hero.id),
          isShowBindArmyAni: true,
          ...selector,
        });
      // OK leads to the troops, and cancel goes on with the save.
      this.ask(
        WITH_CHOICE,
        NO_TROOPS_LED,
        Callback.of(null, toTroops),
        Callback.of(this, this.goPast, ['isJumpBindArmy']),
      );
      return true;
    }
    const best = this.m_aryRecommendTeam;
    const count = this.placed.length;
    // Example: at level 19 with three heroes placed, a maximum of five and four recommended, the
    // player is told; with three recommended he is not.
    if (
      ManageBasis.CharData.lv < BEGINNER &&
      (inCampaign || this.type === BattleType.COMBAT_TYPE_YXZ) &&
      count < this.m_nMaxHeroValue &&
      count < best.length
    ) {
      this.ask(TOLD_ONLY, MORE_FIT_IN);
      return true;
    }
    // Recommended heroes that HeroData doesn't find add 0.
    const possible = best.reduce((sum, id) => sum + (HeroData.getHeroById(id)?.strength ?? 0), 0);
    if (
      !inCampaign ||
      Number(ManageBasis.classes.WorldMapData?.getMaxCityId() ?? 0) > LAST_GUIDED_CITY ||
      this.teamPower >= possible
    )
      return false;
    // No flag skips this one, so each press ends here until the team is strong enough or another
    // condition changes.
    this.ask(TOLD_ONLY, STRONGER_TEAM);
    return true;
  }

  private ask(
    state: number,
    content: TextId,
    okHandler: Callback | null = null,
    cancelHandler: Callback | null = null,
  ): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state,
      content: TemplateReader.getLanguageById(content),
      PanelId: this.panelID,
      okHandler,
      cancelHandler,
    });
  }

  protected showFoodSources(): void {
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
      itemID: GameDataConfig.RESOURCE_ID_FOOD,
      demandNum: this.food,
    });
  }

  private floatFood(): void {
    const { x, y } = this.view.getChild('foodstuff').localToStage();
    CommonLabelController.addController({
      strConName: 'com_iconlabel',
      strTxName: 'up',
      x,
      y,
      mapParam: { itemURL: ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_FOOD), itemValue: `-${this.food}` },
    });
  }

  /** Warns of an enemy who is much stronger; true when it asks. */
  static isShowPowerMB(
    power: number,
    enemyPower: number,
    weakest = 0,
    panelId = 0,
    goOn: Callback | null = null,
  ): boolean {
    const popupID = MessageBoxID.HERO_TEAM_POWER;
    const level = ManageBasis.CharData.lv;
    if (
      MessageBox.IsPopupHide(popupID) ||
      SysGameConfig.GUIDE_ONGOING ||
      level < WARNED_LEVELS[0] ||
      level > WARNED_LEVELS[1]
    )
      return false;
    // Written as a negation so that a missing enemy power also means no warning. If the setting
    // were 0.8, an enemy of 1000 would bring the warning below 800.
    if (!(enemyPower > 0) || power >= enemyPower * numberSetting(WEAK_SHARE)) return false;
    return openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: 0,
      popupID,
      noLongerType: 1,
      PanelId: panelId,
      content: TemplateReader.getLanguageById(MUCH_WEAKER),
      okHandler: Callback.of(null, () => openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: weakest })),
      cancelHandler: goOn,
    });
  }

  onComplete(ids: readonly number[]): void {
    // Handed over at once, since there is no saved formation to wait for.
    if (!this.m_temFormation || KEEP_OWN_TEAMS.includes(this.type)) {
      this.accept();
      return;
    }
    // One entry per place, -1 where nobody stands; ids become uids here.
    const strHeroList = ids.map((id) => (id ? HeroData.HeroIdToUId(id) : -1)).join(',');
    const officer = this.type === BattleType.COMBAT_TYPE_OFFICER;
    // Officer teams each get their own key: a type of 30 and group 2 would give 30003. accept is
    // not called here but when the update for the key arrives.
    HeroTeamLogic.sendSaveHeroTeam({
      formationID: officer ? 1000 * this.type + Number(this.m_param.nGroupUID) + 1 : this.type,
      strHeroList,
    });
    // The attack team also becomes the defence if no defender is set yet; an existing defence is
    // left alone.
    if (
      this.type === BattleType.COMBAT_TYPE_JJC &&
      !HeroTeamLogic.getHeroTeam(BattleType.COMBAT_TYPE_JJCDEF).some(Boolean)
    ) {
      HeroTeamLogic.sendSaveHeroTeam({ formationID: BattleType.COMBAT_TYPE_JJCDEF, strHeroList });
    }
  }

  /** A team is saved. Late answers to other windows don't concern this one. */
  eventHeroTeamUpdate(key: number): void {
    // Officer teams are saved under keys of their own, so the plain type would not match them.
    const officerTeam =
      this.type === BattleType.COMBAT_TYPE_OFFICER &&
      key >= BattleType.COMBAT_TYPE_OFFICER_1 &&
      key <= BattleType.COMBAT_TYPE_OFFICER_5;
    if (key === this.type || officerTeam) this.accept();
  }

  /** Whoever asked for the team gets it. */
  private accept(): void {
    const { hCallback, isSaveAutoClose, nGroupUID } = this.m_param;
    if (hCallback) {
      const name = this.view.getChild('text_name');
      // Cut first, trimmed after, so leading blanks use up length: "  Wolves" becomes "Wol". A
      // name with nothing left falls back to groupName.
      if (this.type === BattleType.COMBAT_TYPE_GROUPS)
        name.text = TemplateReader.filterDirtyWords(name.text).slice(0, LONGEST_NAME).trim() || this.groupName;
      hCallback.runWith(
        this.board.map((hero) => hero?.uid ?? -1),
        name.text,
        nGroupUID,
      );
    }
    // Closes last, after the callback has received the heroes and the name read from the window.
    if (isSaveAutoClose) this.closeInterface();
  }

  /** The name of the edited troop group; a new one is numbered. */
  protected get groupName(): string {
    const groups = ManageBasis.PlayerGroupsData;
    // Only a positive nGroupUID means an existing group. A player with three groups gets number 4
    // for a new one, and a group without a name is numbered the same way.
    const edited = Number(this.m_param.nGroupUID) > 0 ? groups?.getGroupsByUID(this.m_param.nGroupUID) : null;
    return (
      edited?.strName || `${TemplateReader.getLanguageById(GROUP_NAME)}${(groups?.getGroupsArray().length ?? 0) + 1}`
    );
  }
}
