import { ComFunConfig } from '../../../core/ComFunConfig';
import { canPay, costCount, affordableSteps } from '../../../core/costs';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { guideDone } from '../../../core/guide';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { Requests } from '../../../core/Requests';
import { ResConfig } from '../../../core/ResConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { timer } from '../../../engine/Timers';
import { Proto } from '../../../proto/Proto';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { showPrices, showSource } from '../../../ui/widgets/costLine';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { CampLogic } from '../../troops/CampLogic';
import { HeroData } from '../../heroes/HeroData';
import { supportRow } from '../../troops/troopRules';
import { explainSupport } from '../shared/support';
import { leaderMeets, showHeroToCome } from '../shared/troopConditions';
import { costsOf, drawSite, LAST_PLACE, type Place, PLACES, ROWS, sitesLeftInRow } from './supportSites';
import type { CampSupSkillSiteData } from './troopRecords';

const UPGRADE = Proto.API.ProtoBarracks_ArmyUpgradeStuntReq;
const CONDITION_TEXT = 708005;
/** Milliseconds that a new site lights up before the next one is requested. */
const FLASH_MS = 600;

/** Sent when the window that opens for a complete row has closed. */
const ROW_WINDOW_CLOSED = GameEventType.CLICK_ANABLE;

/** What the player activates with one tap. A whole row needs several requests, one after the other. */
enum Run {
  NONE,
  ONE_SITE,
  WHOLE_ROW,
}

/** Pages of the controller "c_state": whether the troops have the star that unlocks support. */
enum SupportState {
  OPEN = 0,
  LOCKED = 2,
}

/** Pages of the controller "c_now". */
enum Footer {
  COSTS = 0,
  ALL_ACTIVE = 2,
}

/**
 * Window of one support of a troop type. A support is an upgrade with rows of six sites (steps), which the player
 * activates one after the other. Each complete row is a star of the support.
 *
 * With one tap the player activates one site or the rest of a row: `getJHClick` begins, and `getJH` requests the next
 * site. When it is active, `belongingsChanged` draws the row anew, and `lightUp` animates the site. At the end of the
 * animation, `hideAni` requests the next one, or opens another window if the row is complete.
 */
export class CampSupSkillSite extends QF_Window<'Hero3/win_addition_infor'> {
  private record!: CampSupSkillSiteData;
  private troop!: ArmyClassData;
  /**
   * What the player activates now, from `getJHClick` until the last site has lit up, a request fails, or the window
   * closes. Meanwhile, further taps on the buttons do nothing.
   */
  private levelType = Run.NONE;

  constructor() {
    super('Hero3/win_addition_infor');
    const { view } = this;
    view.getChild('btn_ltx1').onClick(this, this.getJHClick, [Run.ONE_SITE]);
    view.getChild('btn_ltx2').onClick(this, this.getJHClick, [Run.WHOLE_ROW]);
    view
      .getChild('btn_infor')
      .onClick(this, () =>
        explainSupport(this.troop, this.talentRoot, { star: this.additionStar, heroMatch: this.record.pipeiNum }),
      );
  }

  /** Number of the support, counted from 1. */
  private get talentRoot(): number {
    return this.record.idx + 1;
  }

  /** Id of the last active site when the window was drawn; 0 for none. */
  private get reached(): number {
    return this.troop.talentSite[this.talentRoot] ?? 0;
  }

  /** Stars of the support. */
  private get additionStar(): number {
    return CampData.inst.getRealStar(this.reached);
  }

  /** The sites of the current row that are not active yet; none after the last site of the support. */
  private get sitesLeft(): { cost: string }[] {
    return sitesLeftInRow(this.troop.job, this.talentRoot, this.reached);
  }

  /** Costs of the next site. */
  private get costs(): string[] {
    return costsOf(this.sitesLeft[0]);
  }

  /** Whether the troops have the star that unlocks support. */
  private get isOpen(): boolean {
    return this.troop.star >= CampData.JCStar;
  }

  /** Shows the support that the player has tapped. */
  override onDisplay(record: CampSupSkillSiteData): boolean {
    if (!record.armyData) return false;
    super.onDisplay(record);
    // The window may have been open with another support.
    this.levelType = Run.NONE;
    this.setData(record);
    GameEventManager.onMsg(UPGRADE, this, this.belongingsChanged);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, this.onRequestFailed);
    // Until then, the complete row is shown. Now the next one appears.
    GameEventManager.on(ROW_WINDOW_CLOSED, this, () => this.refreshTalentSite());
    guideDone();
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.levelType = Run.NONE;
    timer.clear(this, this.hideAni);
  }

  /** Draws the support. `isUp` is true if one of its sites has just become active. */
  setData(record: CampSupSkillSiteData, isUp = false): void {
    const { view } = this;
    this.record = record;
    this.troop = CampData.inst.getCamp(record.armyData!.id) ?? record.armyData!;

    // The condition ['job', '3', '25'], for example, means: heroes with the job 3 suit the troops by 25 % more.
    const condition = record.additionData;
    const [kind, value, percent] = condition;
    const suitableHeroes = CampData.inst.getNumByLgID(kind, value);
    view.getChild('text_quest').text = TemplateReader.getLanguageById(CONDITION_TEXT, [suitableHeroes, `${percent}%`]);
    // Whether the hero who leads the troops suits them.
    view.setPage('c_open', leaderMeets(this.troop, condition));
    // A button explains if the only suitable hero is not in the game yet.
    showHeroToCome(view.getChild('btn_infohelp'), [condition]);

    const isComplete = this.additionStar === ROWS;
    view.setPage('c_icon', record.idx);
    view.getChild('com_star').setPage('c_star', this.additionStar);
    view.setPage('c_now', isComplete ? Footer.ALL_ACTIVE : Footer.COSTS);
    view.setPage('c_state', this.isOpen ? SupportState.OPEN : SupportState.LOCKED);
    view.getChild('text_noopen').text = TemplateReader.getLanguageById(Text.SKILL_OPENS_AT_STAR, CampData.JCStar);
    this.refreshItem();
    this.refreshTalentSite(isUp);
  }

  /** Shows the costs of the next site, and of as many sites of the row as the player can pay. */
  refreshItem(): void {
    const { view, costs } = this;
    const canActivate = this.isOpen && canPay(costs.join(','));
    for (const name of ['btn_ltx1', 'btn_ltx2'] as const) view.getChild(name).showRedPoint(canActivate);
    // After the last site of the support, there are no costs.
    const [silverCost, itemCost] = costs;
    if (!silverCost || !itemCost) return;

    const affordable = affordableSteps(this.sitesLeft);
    showPrices([view.getChild('com_costMore1'), view.getChild('com_costMore2')], affordable.cost);
    view.getChild('btn_ltx2').title = TemplateReader.getLanguageById(Text.ACTIVATE_TIMES, affordable.count);
    const silver = view.getChild('com_cost_moneynew');
    silver.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_SILVER);
    silver.title = ComFunConfig.frameColorCurrSilver(costCount(silverCost));
    const item = view.getChild('com_cost_item');
    ComSlot.setComSlot(item.getChild('icon'), itemCost, false).setOnClick(false);
    item.title = ComFunConfig.frameColorCurrItem2(itemCost);
  }

  /**
   * Draws the row with the next site. If a site has just become active (`isUp`), draws the row of that site, even if it
   * is complete now, and lights the site up.
   */
  refreshTalentSite(isUp = false): void {
    const { troop, talentRoot, reached: lastActiveSite } = this;
    const row = isUp ? supportRow(lastActiveSite) : Math.min(this.additionStar, ROWS - 1);
    for (const place of PLACES) {
      const site = CampData.inst.getSiteID(troop, row, talentRoot, place + 1);
      drawSite(this.view, place, site, { troop, isActive: site <= lastActiveSite });
      if (isUp && site === lastActiveSite) this.lightUp(place, site);
    }
  }

  // Activating sites

  /** Called when the player taps one of the two buttons. */
  getJHClick(mode: Run): void {
    const isRunning = this.levelType !== Run.NONE;
    if (isRunning || !this.isOpen || !this.costs.length) return;
    this.levelType = mode;
    this.getJH();
    guideDone();
  }

  /** Requests the next site, or shows where to get what is missing. */
  private getJH(): void {
    const { troop } = this;
    const missing = this.costs.find((cost) => !canPay(cost));
    if (missing) {
      // Stops activating the rest of the row.
      this.levelType = Run.NONE;
      showSource(missing);
      return;
    }
    const leader = troop.ithero ? HeroData.getHeroById(troop.ithero) : undefined;
    // Keeps the power that the troops' hero has before the upgrade.
    CampData.inst.CampBindHeroPower = leader?.power ?? 0;
    CampLogic.sendArmyUpgradeStunt(troop.uid, this.talentRoot);
    // The request is not sent without a connection.
    if (!this.isAwaitingReply) this.levelType = Run.NONE;
  }

  /** Whether the activation of a site has been requested and the reply has not arrived. */
  private get isAwaitingReply(): boolean {
    return Requests.isOpen(UPGRADE);
  }

  private onRequestFailed(code: number): void {
    if (code === UPGRADE) this.levelType = Run.NONE;
  }

  /** A site is active once the reply and the new data of the troop type have arrived, in any order. */
  protected override belongingsChanged(): void {
    // `setData` replaces `troop`, and so `reached`, by the new data.
    const newestSite = CampData.inst.getCamp(this.troop.id)?.talentSite[this.talentRoot] ?? 0;
    const hasNewSite = newestSite !== this.reached && !this.isAwaitingReply;
    if (hasNewSite) this.setData(this.record, true);
    else this.refreshItem();
  }

  /** Animates a site that has just become active. `hideAni` runs at the end of the animation. */
  private lightUp(place: Place, site: number): void {
    const flash = this.view.getChild(`btn_talent${place}`).getChild('ani_active');
    flash.visible = true;
    flash.blendMode = 'add';
    // Plays the animation once.
    flash.setPlaySettings(0, -1, 1);
    timer.once(FLASH_MS, this, this.hideAni, [place, site]);
    // Taps stay blocked until a whole row has lit up, or until the window for a complete row opens.
    const isRowComplete = place === LAST_PLACE;
    if (this.levelType === Run.ONE_SITE && !isRowComplete) this.levelType = Run.NONE;
  }

  /**
   * Called when a new site has lit up. After the last one of a row, opens the window that shows the row's bonus.
   * Otherwise requests the next site if the player activates the whole row with one tap.
   */
  private hideAni(place: Place, site: number): void {
    this.view.getChild(`btn_talent${place}`).getChild('ani_active').visible = false;
    const isRowComplete = place === LAST_PLACE;
    if (isRowComplete) {
      this.levelType = Run.NONE;
      openPanel(PanelManageIdx.CAMP_SINGLE_PAGE, {
        armyData: this.troop,
        supID: site,
        pipeiNum: this.record.pipeiNum,
        talentRoot: this.talentRoot,
      });
      return;
    }
    const activatesWholeRow = this.levelType === Run.WHOLE_ROW;
    if (activatesWholeRow && !this.isAwaitingReply) this.getJH();
  }
}
