import { explain } from '../../core/explain';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { CityData } from '../../worldmap/CityData';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import { LegionMapCrossHarvest } from './LegionMapCrossHarvest';
import { LegionMapHarvest, yieldOf } from './LegionMapHarvest';
import type { LegionMapHarvestInfoData } from './territoryRecords';

const NEEDS_TEXT = 601757;
const LOST_AFTER_TEXT = 601758;
const HELP_TEXT = 9900127;
const HELP_IN_SEASON_TEXT = 9900198;
const LEVY_TAB = 0;
export const LEVELS_TAB = 1;
export const isSeason = () => ManageBasis.CrossServerLogic.isCrossService();

/** Help text for a season (contest between servers), with the bonus of the player's post for each resource. */
function seasonHelp(): string {
  const { ownJob } = LegionData.inst;
  const fame = TemplateReader.getTemplateById(TemplateReader.FACTION_FAME, CityData.getFameID() || 1);
  const shares = splitList(fame?.[`LegionLevy${ownJob as 1}`]).map((pair) => Number(pair.split(':')[1]) / 100);
  const job = TemplateReader.getTemplateById(TemplateReader.FACTION_JOB, ownJob);
  return TemplateReader.getLanguageById2(HELP_IN_SEASON_TEXT, job?.name, ...shares);
}

/** Window with the levy from the legion's cities, and the territory levels that increase it. */
export class LegionMapHarvestInfo extends QF_Window<'Legion/LegionMapHarvest_new'> {
  private page: LegionMapHarvest | LegionMapCrossHarvest | null = null;
  private record: LegionMapHarvestInfoData | null = null;
  private readonly rows = TemplateReader.getTemplateArray(TemplateReader.FACTION_COLLECTION);

  constructor() {
    super('Legion/LegionMapHarvest_new');
    const { view } = this;
    view.getChild('list_item').setRenderer(this, this.lvRender);
    view.getChild('btn_tab1').onClick(this, this.ShowInfo, [LEVY_TAB]);
    view.getChild('btn_tab2').onClick(this, this.ShowInfo, [LEVELS_TAB]);
    const help = view.getChild('btn_help');
    help.onClick(this, () => {
      if (isSeason()) openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, { str: seasonHelp(), button: help });
      else explain(HELP_TEXT, help);
    });
  }

  override onDisplay(record: LegionMapHarvestInfoData | null = null): boolean {
    super.onDisplay(record);
    this.record = record;
    const tab = record?.index === LEVELS_TAB ? LEVELS_TAB : LEVY_TAB;
    this.view.setPage('c_tab', tab);
    // In a season the territory levels have no effect, since each city has its own stock.
    this.view.setPage('c_show', tab === LEVELS_TAB || isSeason());
    this.ShowInfo(tab);
    GameEventManager.on(GameEventType.LEGION_HARVEST_UPDATE, this, this.markTab);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.page?.onHide();
  }

  private markTab(): void {
    this.view.getChild('btn_tab1').showRedPoint(LegionLogic.isHarvestShowRedDot());
  }

  private ShowInfo(tab: number): void {
    const { view } = this;
    this.page?.onHide();
    if (tab === LEVELS_TAB) {
      const list = view.getChild('list_item');
      list.numItems = this.rows.length;
      list.scrollToView(Math.max(0, LegionData.getNowTZlevel() - 1), false, true);
    } else if (!(this.page instanceof (isSeason() ? LegionMapCrossHarvest : LegionMapHarvest))) {
      // A season may begin or end between two openings, so create the suitable page.
      this.page?.dispose();
      this.page = isSeason() ? new LegionMapCrossHarvest() : new LegionMapHarvest();
      this.page.name = 'LegionMapHarvest';
      const place = view.getChild('img_pos');
      this.page.setXY(place.x, place.y);
      view.addChild(this.page);
    }
    if (this.page) this.page.visible = tab === LEVY_TAB;
    if (tab === LEVY_TAB) this.page!.onDisplay(this.record);
    this.markTab();
  }

  private lvRender(index: number, item: UiOf<'Legion/LegionMapHarvest_new.list_item_item'>): void {
    const row = this.rows[index];
    const level = LegionData.getNowTZlevel();
    const dominate = CityData.getDominateNum();
    const text = TemplateReader.getLanguageById2;
    item.setPage('c_state', row.id > level ? 1 : row.id < level ? 2 : 3);
    item.setPage('c_arrow', index < this.rows.length - 1);
    item.getChild('text_title').text = text(Text.TERRITORY_LEVEL, row.id);
    item.getChild('text_up').text = text(NEEDS_TEXT, row.exp);
    item.getChild('text_down').text = text(LOST_AFTER_TEXT, dominate - (this.rows[index + 1]?.exp ?? 0) + 1);
    item.getChild('text_now').text = text(Text.DOMINION_GAINED, dominate);
    item.getChild('bar_exp').max = row.exp;
    item.getChild('bar_exp').value = dominate;
    fillRewards(item.getChild('list_item1'), yieldOf(row));
    fillRewards(item.getChild('list_item2'), TemplateReader.getRateBoxItemArray(row.pro_reward)?.join(','));
  }
}
