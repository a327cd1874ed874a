import { explain } from '../../core/explain';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CityData } from '../../worldmap/CityData';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import { LegionMapCrossHarvest } from './LegionMapCrossHarvest';
import { LegionMapHarvest } from './LegionMapHarvest';
import type { LegionMapHarvestInfoData } from './territoryRecords';
import { type LevelRow, lvRender } from './territoryLevelRow';

const HELP_TEXT = 9900127;
const HELP_IN_SEASON_TEXT = 9900198;
/** Tabs of the window, which are also the pages of its controller "c_tab". */
const LEVY_TAB = 0;
export const LEVELS_TAB = 1;

export const isSeason = () => ManageBasis.CrossServerLogic.isCrossService();

/**
 * Window with two tabs: the levy from the legion's cities, and the territory levels that increase it (see
 * `LegionMapHarvest`). The levy has a page of its own, in a season (contest between servers) another one than usual.
 */
export class LegionMapHarvestInfo extends QF_Window<'Legion/LegionMapHarvest_new'> {
  private page: LegionMapHarvest | LegionMapCrossHarvest | null = null;
  private record: LegionMapHarvestInfoData | null = null;
  private readonly rows = TemplateReader.getTemplateArray(TemplateReader.FACTION_COLLECTION);

  constructor() {
    super('Legion/LegionMapHarvest_new');
    const { view } = this;
    view.getChild('list_item').setRenderer(this, (index: number, item: LevelRow) => {
      lvRender(this.rows[index], this.rows[index + 1], item);
    });
    view.getChild('btn_tab1').onClick(this, this.ShowInfo, [LEVY_TAB]);
    view.getChild('btn_tab2').onClick(this, this.ShowInfo, [LEVELS_TAB]);

    const help = view.getChild('btn_help');
    help.onClick(this, () => {
      if (isSeason()) openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, { str: seasonHelp(), button: help });
      else explain(HELP_TEXT, help);
    });
  }

  /** Opens the levy, or the territory levels if `record` asks for them. */
  override onDisplay(record: LegionMapHarvestInfoData | null = null): boolean {
    super.onDisplay(record);
    this.record = record;
    const tab = record?.index === LEVELS_TAB ? LEVELS_TAB : LEVY_TAB;
    this.view.setPage('c_tab', tab);
    // In a season the territory levels have no effect, since each city has its own stock.
    const hidesTabs = tab === LEVELS_TAB || isSeason();
    this.view.setPage('c_show', hidesTabs);
    this.ShowInfo(tab);
    GameEventManager.on(GameEventType.LEGION_HARVEST_UPDATE, this, this.markTab);
    return true;
  }

  /** Shows a tab: the list of territory levels, or the page for the levy, which is created here. */
  private ShowInfo(tab: number): void {
    this.page?.onHide();
    const isLevy = tab === LEVY_TAB;
    if (isLevy) this.createLevyPage();
    else {
      const list = this.view.getChild('list_item');
      list.numItems = this.rows.length;
      // Scrolls to the legion's present level.
      const [isAnimated, putsAtTop] = [false, true];
      list.scrollToView(Math.max(0, LegionData.getNowTZlevel() - 1), isAnimated, putsAtTop);
    }
    if (this.page) this.page.visible = isLevy;
    if (isLevy) this.page!.onDisplay(this.record);
    this.markTab();
  }

  /** Creates the page for the levy. A season has another one, and may begin or end between two openings. */
  private createLevyPage(): void {
    const PageClass = isSeason() ? LegionMapCrossHarvest : LegionMapHarvest;
    if (this.page instanceof PageClass) return;
    this.page?.dispose();
    this.page = new PageClass();
    this.page.name = 'LegionMapHarvest';
    const place = this.view.getChild('img_pos');
    this.page.setXY(place.x, place.y);
    this.view.addChild(this.page);
  }

  private markTab(): void {
    this.view.getChild('btn_tab1').showRedPoint(LegionLogic.isHarvestShowRedDot());
  }

  override onHide(): void {
    super.onHide();
    this.page?.onHide();
  }
}

/** Help text for a season (contest between servers), with the bonus of the player's post for each resource. */
function seasonHelp(): string {
  const { ownJob: post } = LegionData.inst;
  const fame = TemplateReader.getTemplateById(TemplateReader.FACTION_FAME, CityData.getFameID() || 1);
  // "resource:bonus,…" with the bonus in ten-thousandths.
  const bonuses = splitList(fame?.[`LegionLevy${post as 1}`]);
  const percentages = bonuses.map((bonus) => Number(bonus.split(':')[1]) / 100);
  const postName = TemplateReader.getTemplateById(TemplateReader.FACTION_JOB, post)?.name;
  return TemplateReader.getLanguageById2(HELP_IN_SEASON_TEXT, postName, ...percentages);
}
