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
import { factorOf, FOR_TROOPS, siteBonus, siteRow } from '../shared/support';
import { leaderMeets, showHeroToCome } from '../shared/troopConditions';
import type { CampSupSkillSiteData } from './troopRecords';

const UPGRADE = Proto.API.ProtoBarracks_ArmyUpgradeStuntReq;
const { ARMY_TALENT_SITE, ARMY_ADD_MAXSITE } = GameDataConfig;
const CONDITION_TEXT = 708005;
/** Milliseconds that a new site (step of the support) lights up before the next one is requested. */
const FLASH_MS = 600;
const SITES = [0, 1, 2, 3, 4, 5] as const;
const LAST_PLACE = ARMY_ADD_MAXSITE - 1;

enum Run {
  none,
  one,
  row,
}

/**
 * Window of one support of a troop type: an upgrade with rows of six sites, which the player activates one after the
 * other.
 */
export class CampSupSkillSite extends QF_Window<'Hero3/win_addition_infor'> {
  private record!: CampSupSkillSiteData;
  private troop!: ArmyClassData;
  private levelType = Run.none;

  constructor() {
    super('Hero3/win_addition_infor');
    const { view } = this;
    view.getChild('btn_ltx1').onClick(this, this.getJHClick, [Run.one]);
    view.getChild('btn_ltx2').onClick(this, this.getJHClick, [Run.row]);
    view.getChild('btn_infor').onClick(this, () =>
      openPanel(PanelManageIdx.CAMP_SUP_TIPS, {
        talentRoot: this.talentRoot,
        armyData: this.troop,
        pipeiNum: this.record.pipeiNum,
        star: this.additionStar,
        addPerQua: factorOf(this.troop),
      }),
    );
  }

  override onDisplay(record: CampSupSkillSiteData): boolean {
    if (!record.armyData) return false;
    super.onDisplay(record);
    this.endRun();
    this.setData(record);
    GameEventManager.onMsg(UPGRADE, this, this.belongingsChanged);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, (code: number) => code === UPGRADE && this.endRun());
    GameEventManager.on(GameEventType.CLICK_ANABLE, this, () => this.refreshTalentSite());
    guideDone();
    return true;
  }

  /** A site is active once the reply and the new data of the troop type have arrived, in any order. */
  protected override belongingsChanged(): void {
    const reached = CampData.inst.getCamp(this.troop.id)?.talentSite[this.talentRoot] ?? 0;
    if (reached === this.reached || Requests.isOpen(UPGRADE)) this.refreshItem();
    else this.setData(this.record, true);
  }

  override onHide(): void {
    super.onHide();
    this.endRun();
    timer.clear(this, this.hideAni);
  }

  private get talentRoot(): number {
    return this.record.idx + 1;
  }

  private get reached(): number {
    return this.troop.talentSite[this.talentRoot] ?? 0;
  }

  private get additionStar(): number {
    return CampData.inst.getRealStar(this.reached);
  }

  /** `isUp` is true if a site has just become active. */
  setData(record: CampSupSkillSiteData, isUp = false): void {
    const { view } = this;
    this.record = record;
    this.troop = CampData.inst.getCamp(record.armyData!.id) ?? record.armyData!;
    const [key, value, percent] = record.additionData;
    view.setPage('c_icon', record.idx);
    view.getChild('com_star').setPage('c_star', this.additionStar);
    view.getChild('text_quest').text = TemplateReader.getLanguageById(CONDITION_TEXT, [
      CampData.inst.getNumByLgID(key, value),
      `${percent}%`,
    ]);
    view.setPage('c_open', leaderMeets(this.troop, record.additionData));
    view.setPage('c_now', this.additionStar === ARMY_TALENT_SITE ? 2 : 0);
    view.setPage('c_state', this.isOpen ? 0 : 2);
    view.getChild('text_noopen').text = TemplateReader.getLanguageById(Text.SKILL_OPENS_AT_STAR, CampData.JCStar);
    showHeroToCome(view.getChild('btn_infohelp'), [record.additionData]);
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
    const sites: { cost: string }[] = [];
    const first = nextSupportSite(troop.job, talentRoot, this.reached);
    for (let site = first; siteRow(site) && supportRow(site) === supportRow(first);) {
      sites.push(siteRow(site)!);
      site = nextSupportSite(troop.job, talentRoot, site);
    }
    return sites;
  }

  /** Costs of the next site, silver first. */
  private get costs(): string[] {
    const costs = splitList(this.sites[0]?.cost);
    const isSilver = (cost: string) => Number(cost.split(':')[1]) === GameDataConfig.RESOURCE_ID_SILVER;
    return [...costs.filter(isSilver), ...costs.filter((cost) => !isSilver(cost))];
  }

  refreshItem(): void {
    const { view, costs } = this;
    const [silver, item] = costs;
    for (const name of ['btn_ltx1', 'btn_ltx2'] as const)
      view.getChild(name).showRedPoint(this.isOpen && canPay(costs.join(',')));
    if (!silver || !item) return;
    const rowCost = affordableSteps(this.sites);
    showPrices([view.getChild('com_costMore1'), view.getChild('com_costMore2')], rowCost.cost);
    view.getChild('btn_ltx2').title = TemplateReader.getLanguageById(Text.ACTIVATE_TIMES, rowCost.count);
    const money = view.getChild('com_cost_moneynew');
    money.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_SILVER);
    money.title = ComFunConfig.frameColorCurrSilver(costCount(silver));
    const goods = view.getChild('com_cost_item');
    ComSlot.setComSlot(goods.getChild('icon'), item, false).setOnClick(false);
    goods.title = ComFunConfig.frameColorCurrItem2(item);
  }

  // Drawing the current row of sites

  refreshTalentSite(isUp = false): void {
    const { troop, talentRoot, reached } = this;
    const star = isUp ? supportRow(reached) : Math.min(this.additionStar, ARMY_TALENT_SITE - 1);
    for (const place of SITES) {
      const site = CampData.inst.getSiteID(troop, star, talentRoot, place + 1);
      this.drawSite(place, site);
      if (isUp && site === reached) this.lightUp(place, site);
    }
  }

  private drawSite(place: (typeof SITES)[number], site: number): void {
    const { view, troop } = this;
    const button = view.getChild(`btn_talent${place}`);
    const later = site > this.reached ? 1 : 0;
    button.setPage('IsActivation', later);
    button.getChild('ani_active').visible = false;
    if (place < LAST_PLACE) view.getChild(`lod_line${place as 0}`).setPage('c_line', later);
    const row = siteRow(site);
    if (!row) return;
    const forTroops = row.type === FOR_TROOPS;
    button.getChild('text_add').text = siteBonus(troop, row);
    button.getChild('lod_icon').url = forTroops ? `${ResConfig.UI_CAMPTALENT}${row.icon}.png` : '';
    button.getChild('com_skill').visible = !forTroops;
    button.getChild('com_skill').getChild('lod_skill').url = forTroops ? '' : ResConfig.getHeroSkillUrl(row.icon);
  }

  private lightUp(place: (typeof SITES)[number], site: number): void {
    const flash = this.view.getChild(`btn_talent${place}`).getChild('ani_active');
    flash.visible = true;
    flash.blendMode = 'add';
    flash.setPlaySettings(0, -1, 1);
    timer.once(FLASH_MS, this, this.hideAni, [place, site]);
    // A player who activates single sites need not wait for the animation. Only the end of a row makes him wait, since
    // it opens a window.
    if (this.levelType === Run.one && place !== LAST_PLACE) this.endRun();
  }

  private hideAni(place: (typeof SITES)[number], site: number): void {
    this.view.getChild(`btn_talent${place}`).getChild('ani_active').visible = false;
    if (place === LAST_PLACE) {
      this.endRun();
      openPanel(PanelManageIdx.CAMP_SINGLE_PAGE, {
        armyData: this.troop,
        supID: site,
        pipeiNum: this.record.pipeiNum,
        talentRoot: this.talentRoot,
      });
    } else if (this.levelType === Run.row && !Requests.isOpen(UPGRADE)) this.getJH();
  }

  // Activating sites

  getJHClick(mode: Run): void {
    if (this.levelType !== Run.none || !this.isOpen || !this.costs.length) return;
    this.levelType = mode;
    this.getJH();
    guideDone();
  }

  /** Requests the next site, or shows where to get what is missing. */
  private getJH(): void {
    const { troop } = this;
    const missing = this.costs.find((cost) => !canPay(cost));
    if (missing) {
      this.endRun();
      showSource(missing);
      return;
    }
    CampData.inst.CampBindHeroPower = troop.ithero ? (HeroData.getHeroById(troop.ithero)?.power ?? 0) : 0;
    CampLogic.sendArmyUpgradeStunt(troop.uid, this.talentRoot);
    if (!Requests.isOpen(UPGRADE)) this.endRun();
  }

  private endRun(): void {
    this.levelType = Run.none;
  }
}
