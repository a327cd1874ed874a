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
import { splitList } from '../../../core/splitList';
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
import { nextSupportSite, supportRow } from '../../troops/troopRules';
import { explainSupport, FOR_TROOPS, siteBonus, siteRow } from '../shared/support';
import { leaderMeets, showHeroToCome } from '../shared/troopConditions';
import type { CampSupSkillSiteData } from './troopRecords';

const UPGRADE = Proto.API.ProtoBarracks_ArmyUpgradeStuntReq;
const { ARMY_TALENT_SITE, ARMY_ADD_MAXSITE } = GameDataConfig;
const CONDITION_TEXT = 708005;
/** Milliseconds that a new site (step of the support) lights up before the next one is requested. */
const FLASH_MS = 600;
const SITES = [0, 1, 2, 3, 4, 5] as const;
const LAST_PLACE = ARMY_ADD_MAXSITE - 1;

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
 * Window of one support of a troop type: an upgrade with rows of six sites, which the player activates one after the
 * other. `getJH` requests the next site. When it is active, `refreshTalentSite` lights it up, and `hideAni` requests
 * the next one if the player activates the whole row.
 */
export class CampSupSkillSite extends QF_Window<'Hero3/win_addition_infor'> {
  private record!: CampSupSkillSiteData;
  private troop!: ArmyClassData;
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

  /**
   * Shows the support that the player has tapped. With one tap he can activate a whole row of its sites: a run of
   * requests, one after the other.
   */
  override onDisplay(record: CampSupSkillSiteData): boolean {
    if (!record.armyData) return false;
    super.onDisplay(record);
    // A run may have begun in the support that was shown before.
    this.allowTaps();
    this.setData(record);
    GameEventManager.onMsg(UPGRADE, this, this.belongingsChanged);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, (code: number) => code === UPGRADE && this.allowTaps());
    // Shows the next row.
    GameEventManager.on(ROW_WINDOW_CLOSED, this, () => this.refreshTalentSite());
    guideDone();
    return true;
  }

  /** A site is active once the reply and the new data of the troop type have arrived, in any order. */
  protected override belongingsChanged(): void {
    const newestSite = CampData.inst.getCamp(this.troop.id)?.talentSite[this.talentRoot] ?? 0;
    const hasNewSite = newestSite !== this.reached && !this.isAwaitingReply;
    if (hasNewSite) this.setData(this.record, true);
    else this.refreshItem();
  }

  override onHide(): void {
    super.onHide();
    this.allowTaps();
    timer.clear(this, this.hideAni);
  }

  /** Number of the support, counted from 1. */
  private get talentRoot(): number {
    return this.record.idx + 1;
  }

  /** Id of the last active site; 0 for none. */
  private get reached(): number {
    return this.troop.talentSite[this.talentRoot] ?? 0;
  }

  /** Number of complete rows. */
  private get additionStar(): number {
    return CampData.inst.getRealStar(this.reached);
  }

  /** Draws the support anew. `isUp` is true if a site has just become active. */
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

    const { additionStar: completeRows } = this;
    const isComplete = completeRows === ARMY_TALENT_SITE;
    view.setPage('c_icon', record.idx);
    view.getChild('com_star').setPage('c_star', completeRows);
    view.setPage('c_now', isComplete ? Footer.ALL_ACTIVE : Footer.COSTS);
    view.setPage('c_state', this.isOpen ? SupportState.OPEN : SupportState.LOCKED);
    view.getChild('text_noopen').text = TemplateReader.getLanguageById(Text.SKILL_OPENS_AT_STAR, CampData.JCStar);
    this.refreshItem();
    this.refreshTalentSite(isUp);
  }

  private get isOpen(): boolean {
    return this.troop.star >= CampData.JCStar;
  }

  // Cost of the next site

  /** The remaining sites of the current row; empty after the last site of the support. */
  private get sites(): { cost: string }[] {
    const { troop, talentRoot } = this;
    const remainingSites: { cost: string }[] = [];
    let site = nextSupportSite(troop.job, talentRoot, this.reached);
    const row = supportRow(site);
    while (siteRow(site) && supportRow(site) === row) {
      remainingSites.push(siteRow(site)!);
      site = nextSupportSite(troop.job, talentRoot, site);
    }
    return remainingSites;
  }

  /** Costs of the next site, silver first. */
  private get costs(): string[] {
    const costs = splitList(this.sites[0]?.cost);
    const isSilver = (cost: string) => Number(cost.split(':')[1]) === GameDataConfig.RESOURCE_ID_SILVER;
    return [...costs.filter(isSilver), ...costs.filter((cost) => !isSilver(cost))];
  }

  /** Shows the costs of the next site (step of the support), and of as many sites of the row as the player can pay. */
  refreshItem(): void {
    const { view, costs } = this;
    const [silverCost, itemCost] = costs;
    const canActivate = this.isOpen && canPay(costs.join(','));
    for (const name of ['btn_ltx1', 'btn_ltx2'] as const) view.getChild(name).showRedPoint(canActivate);
    // After the last site of the support, there are no costs.
    if (!silverCost || !itemCost) return;
    const affordable = affordableSteps(this.sites);
    showPrices([view.getChild('com_costMore1'), view.getChild('com_costMore2')], affordable.cost);
    view.getChild('btn_ltx2').title = TemplateReader.getLanguageById(Text.ACTIVATE_TIMES, affordable.count);
    const silver = view.getChild('com_cost_moneynew');
    silver.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_SILVER);
    silver.title = ComFunConfig.frameColorCurrSilver(costCount(silverCost));
    const item = view.getChild('com_cost_item');
    ComSlot.setComSlot(item.getChild('icon'), itemCost, false).setOnClick(false);
    item.title = ComFunConfig.frameColorCurrItem2(itemCost);
  }

  // Drawing the current row of sites

  /**
   * Draws the row with the next site. If a site has just become active (`isUp`), draws the row of that site, even if it
   * is complete now, and lights the site up.
   */
  refreshTalentSite(isUp = false): void {
    const { troop, talentRoot, reached: lastActiveSite } = this;
    const row = isUp ? supportRow(lastActiveSite) : Math.min(this.additionStar, ARMY_TALENT_SITE - 1);
    for (const place of SITES) {
      const site = CampData.inst.getSiteID(troop, row, talentRoot, place + 1);
      this.drawSite(place, site);
      if (isUp && site === lastActiveSite) this.lightUp(place, site);
    }
  }

  /**
   * Draws one of the six steps in a row of the support, and the line that leads to the next one. `place`: position in
   * the row, from 0. `site`: id of the step among all rows.
   */
  private drawSite(place: (typeof SITES)[number], site: number): void {
    const { view } = this;
    const button = view.getChild(`btn_talent${place}`);
    // Page 1 dims the site.
    const isInactive = site > this.reached;
    button.setPage('IsActivation', isInactive);
    button.getChild('ani_active').visible = false;
    if (place < LAST_PLACE) view.getChild(`lod_line${place as 0}`).setPage('c_line', isInactive);

    const siteData = siteRow(site);
    if (!siteData) return;
    // A site strengthens the troops or the hero who leads them.
    const isForTroops = siteData.type === FOR_TROOPS;
    const heroIcon = button.getChild('com_skill');
    button.getChild('text_add').text = siteBonus(this.troop, siteData);
    button.getChild('lod_icon').url = isForTroops ? `${ResConfig.UI_CAMPTALENT}${siteData.icon}.png` : '';
    heroIcon.visible = !isForTroops;
    heroIcon.getChild('lod_skill').url = isForTroops ? '' : ResConfig.getHeroSkillUrl(siteData.icon);
  }

  /** Animates a site (step of the support) that has just become active. `hideAni` runs at the end of the animation. */
  private lightUp(place: (typeof SITES)[number], site: number): void {
    const flash = this.view.getChild(`btn_talent${place}`).getChild('ani_active');
    flash.visible = true;
    flash.blendMode = 'add';
    flash.setPlaySettings(0, -1, 1);
    timer.once(FLASH_MS, this, this.hideAni, [place, site]);
    // Taps stay blocked until a whole row has lit up, or until the window for a complete row opens.
    const isRowComplete = place === LAST_PLACE;
    if (this.levelType === Run.ONE_SITE && !isRowComplete) this.allowTaps();
  }

  /**
   * Called when a new site (step of the support) has lit up. After the last one of a row, opens the window that shows
   * the row's bonus. Otherwise requests the next site if the player activates the whole row with one tap.
   */
  private hideAni(place: (typeof SITES)[number], site: number): void {
    this.view.getChild(`btn_talent${place}`).getChild('ani_active').visible = false;
    const isRowComplete = place === LAST_PLACE;
    if (isRowComplete) {
      this.allowTaps();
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

  // Activating sites

  /** Called when the player taps one of the two buttons. */
  getJHClick(mode: Run): void {
    const isRunning = this.levelType !== Run.NONE;
    if (isRunning || !this.isOpen || !this.costs.length) return;
    this.levelType = mode;
    this.getJH();
    guideDone();
  }

  /**
   * Requests the next site, or shows where to get what is missing. If nothing is requested, the player can tap the
   * buttons again at once.
   */
  private getJH(): void {
    const { troop } = this;
    const missing = this.costs.find((cost) => !canPay(cost));
    if (missing) {
      this.allowTaps();
      showSource(missing);
      return;
    }
    const leader = troop.ithero ? HeroData.getHeroById(troop.ithero) : undefined;
    // Keeps the power that the troops' hero has before the upgrade.
    CampData.inst.CampBindHeroPower = leader?.power ?? 0;
    CampLogic.sendArmyUpgradeStunt(troop.uid, this.talentRoot);
    // The request is not sent without a connection.
    if (!this.isAwaitingReply) this.allowTaps();
  }

  /** Whether the activation of a site has been requested and the reply has not arrived. */
  private get isAwaitingReply(): boolean {
    return Requests.isOpen(UPGRADE);
  }

  private allowTaps(): void {
    this.levelType = Run.NONE;
  }
}
