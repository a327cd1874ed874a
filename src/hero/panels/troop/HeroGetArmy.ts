import { explain } from '../../../core/explain';
import { ComFunConfig } from '../../../core/ComFunConfig';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { heroName } from '../../../core/names';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { ResConfig } from '../../../core/ResConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiObject } from '../../../engine/ui/UiObject';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { press } from '../shared/press';
import type { HeroGetArmyData } from './troopRecords';

type Row = UiOf<'Common/com_change.lst_item_item'>;

const HELP_TEXT = 9900017;
const FREE_TEXT = 201187;
const SERVES_TEXT = 201188;
const MATCH_TEXT = 212069;
const MATCH_TO_COME_TEXT = 212070;

/** Values of `islock` for troop types that the player does not own: 0 not available yet, 2 ready to be activated. */
const NOT_OWNED = [0, 2];

/** A match in percent that no hero exceeds. */
const HIGHEST_MATCH = 1000;

/** How the player has sorted the list. */
const enum Order {
  power,
  /** Free troops first. */
  leader,
  /** Troops that suit the hero best first. */
  match,
}

/** Pages of the controller "c_army" of a row. */
const enum RowPage {
  OWN,
  LED_BY_OTHER,
  FREE,
  /** The other hero who leads the troops has a task. */
  LEADER_BUSY,
  MORE_TROOPS,
}

const ALL_JOBS = 0;
const JOBS = [ALL_JOBS, 1, 2, 3, 4, 5] as const;

/**
 * Lists the troop types that a hero can take over. `fill` lists those of the chosen job in the chosen order, and `draw`
 * draws one of them. `bind` gives it to the hero and closes the window.
 */
export class HeroGetArmy extends QF_Window<'Common/com_change'> {
  /** Id of the troop type whose button is highlighted; 0 for none. */
  bindArmyID = 0;
  private hero!: HeroDataClass;
  /** Job of the listed troops, or `ALL_JOBS`. */
  private job: number = ALL_JOBS;
  private troops: ArmyClassData[] = [];
  /** Id of the first listed troop type without a hero; 0 for none. */
  private firstFree = 0;

  constructor() {
    super('Common/com_change');
    const { view } = this;
    const list = view.getChild('lst_item');
    list.setVirtual();
    list.itemRenderer = (index: number, row: Row) => this.draw(row, this.troops[index]);
    const orders = view.getChild('lis_sort');
    orders.selectedIndex = Order.power;
    orders.on('clickitem', this, () => this.ShowHeroJob(this.job));
    for (const job of JOBS) view.getChild(`btn_job${job}`).onClick(this, this.ShowHeroJob, [job]);
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(HELP_TEXT, help));
  }

  /** Lists all troop types for the hero in `record`. */
  override onDisplay(record: HeroGetArmyData): boolean {
    const hero = HeroData.getHeroById(record.heroData?.id ?? 0);
    if (!hero) return false;
    super.onDisplay(record);
    this.hero = hero;
    this.bindArmyID = record.armyID || 0;
    // How well a hero suits his troops matters only for support. Until then, the player cannot sort by it.
    const orders = this.view.getChild('lis_sort');
    (orders.rowAt(Order.match) as UiObject).visible = this.supportOpen;
    if (!this.supportOpen && orders.selectedIndex === Order.match) orders.selectedIndex = Order.power;
    this.ShowHeroJob(ALL_JOBS);
    GameEventManager.on(GameEventType.CAMP_HERO_UPDATA, this, this.fill);
    return true;
  }

  protected override belongingsChanged(): void {
    this.fill();
  }

  override onHide(): void {
    super.onHide();
    this.bindArmyID = 0;
    this.troops = [];
    this.view.getChild('lst_item').numItems = 0;
  }

  /** Shows the troop types of a job; 0 shows all. */
  ShowHeroJob(job: number): void {
    this.job = job;
    this.view.setPage('c_selectJob', job);
    this.fill();
    const highlightedIndex = this.troops.findIndex((troop) => troop.id === this.bindArmyID);
    this.view.getChild('lst_item').scrollToView(Math.max(0, highlightedIndex));
  }

  /** Lists the troops of the job. The last row shows where to get more, if there are more. */
  private fill(): void {
    const { job, hero } = this;
    // The hero's own troops come first, then the others in the order that the player has chosen, the strongest first.
    const order = this.view.getChild('lis_sort').selectedIndex;
    const rankOf = (troop: ArmyClassData) => {
      if (troop.ithero === hero.id) return -1;
      if (order === Order.leader) return troop.ithero ? 1 : 0;
      return order === Order.match ? HIGHEST_MATCH - CampData.inst.getPipei(troop.armyData, hero) : 0;
    };
    this.troops = CampData.inst
      .getActiveArmy(job)
      .map((troop) => ({ troop, rank: rankOf(troop) }))
      .sort((a, b) => a.rank - b.rank || b.troop.power - a.troop.power)
      .map(({ troop }) => troop);
    this.firstFree = this.troops.find((troop) => !troop.ithero)?.id ?? 0;
    const hasMore = NOT_OWNED.some((state) => CampData.inst.getCampByType(job, state).length > 0);
    const rowsForMore = hasMore ? 1 : 0;
    this.view.getChild('lst_item').numItems = this.troops.length + rowsForMore;
  }

  private pageOf(troop: ArmyClassData): RowPage {
    if (!troop.ithero) return RowPage.FREE;
    if (troop.ithero === this.hero.id) return RowPage.OWN;
    const isLeaderBusy = !!HeroData.getHeroById(troop.ithero)?.heroState;
    return isLeaderBusy ? RowPage.LEADER_BUSY : RowPage.LED_BY_OTHER;
  }

  /** Draws a troop type. The last row has none: more troop types can be won in the trials of heroes. */
  private draw(row: Row, troop: ArmyClassData | undefined): void {
    // The name of this controller really ends with a space.
    row.setPage('c_jiachi ', !this.supportOpen);
    if (!troop) {
      row.setPage('c_army', RowPage.MORE_TROOPS);
      const trialsButton = row.getChild('btn_more');
      trialsButton.visible = FunctionManage.inst.IsOpen(FunctionManageIdx.INSTANCE_HERO_CHAPTER);
      press(trialsButton, this, () => openPanel(PanelManageIdx.INSTANCE_YXSL));
      return;
    }
    row.setPage('c_army', this.pageOf(troop));
    const slotText = `${ComSlot.ARMY}:${troop.id}:${troop.lv}`;
    ComSlot.setComSlot(row.getChild('com_icon'), slotText, true, troop.star).setOnClick(false);
    const name = row.getChild('text_name');
    name.text = String(troop.armyData.name);
    name.color = ResConfig.getTxtQulityColor(troop.quality + 1);
    row.getChild('lod_job').icon = ResConfig.getHeroJob(troop.job);
    row.getChild('Com_power2').getChild('text_power').text = ComFunConfig.frameValue2(troop.power);
    // Which hero leads the troops now.
    row.getChild('text_lock').text = troop.ithero
      ? TemplateReader.getLanguageById(SERVES_TEXT, heroName(troop.ithero))
      : TemplateReader.getLanguageById(FREE_TEXT);
    this.showMatch(row, troop);

    // Highlights the troops for which the window was opened, otherwise the first free ones for a hero without troops.
    const isSuggested = !this.bindArmyID && !this.hero.itArmy && troop.id === this.firstFree;
    row.getChild('btn_2').setPage('c_ani', isSuggested || troop.id === this.bindArmyID);
    for (const button of ['btn_2', 'btn_3'] as const) press(row.getChild(button), this, () => this.bind(troop));
  }

  /**
   * Shows how well the hero suits the troops, in percent. Until they have the star that unlocks support, the text also
   * names this star.
   */
  private showMatch(row: Row, troop: ArmyClassData): void {
    const matchText = row.getChild('text_pipei');
    const { JCStar: supportStar } = CampData;
    const hasSupport = troop.star >= supportStar;
    matchText.visible = this.supportOpen;
    matchText.text = TemplateReader.getLanguageById(hasSupport ? MATCH_TEXT : MATCH_TO_COME_TEXT, [
      `${CampData.inst.getPipei(troop.armyData, this.hero)}%`,
      supportStar,
    ]);
  }

  /** Gives the troops to the hero. */
  private bind(troop: ArmyClassData): void {
    HeroLogic.sendHeroBindArmy(this.hero.uid, troop.uid);
    if (troop.ithero !== this.hero.id) this.closeInterfaceAndRestore();
  }

  /** The button that gives a troop type to the hero. Used by the tutorial. */
  getComByArmyId(troopId: number): UiObject | null {
    const row = this.view
      .getChild('lst_item')
      .rowAt(this.troops.findIndex((troop) => troop.id === troopId)) as Row | null;
    return (row?.getChild('btn_2') as UiObject | undefined) ?? null;
  }

  private get supportOpen(): boolean {
    return FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_CAMP_SUP);
  }
}
