import type { ComPublicData } from '../core/ComPublicData';
import { hasId } from '../core/hasId';
import { ManageBasis } from '../core/ManageBasis';
import { itemName } from '../core/names';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import type { TableRows } from '../core/TableRows';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { CityData } from '../worldmap/CityData';

const PEACE_TEXT: TextId = 601785;
const OF_CITIES_TEXT = 601801;
const OF_BUILDINGS_TEXT = 601800;
const JOBS = [1, 2, 3, 4] as const;

export interface LeginJobUpData {
  langId: TextId;
  itemName: string;
  /** Bonus that each post has on the levy of this item, in ten-thousandths. */
  shares: number[];
}

type Fame = TableRows['FACTION_FAME'];

/**
 * Bonuses of all posts on a levy, one row for each item, with the title `langId`. Each post has a column of the form
 * "item:share,…". All posts list the same items in the same order.
 */
function itemShares(
  fame: Fame,
  column: 'LegionLevy' | 'BuildingLevy',
  langId: TextId,
  excludedItems = '',
): LeginJobUpData[] {
  const bonusesByPost = JOBS.map((job) => splitList(fame[`${column}${job}`]).map((bonus) => bonus.split(':')));
  const shareOf = (bonuses: string[][], itemIndex: number) => Number(bonuses[itemIndex]?.[1] ?? 0);
  const [bonusesOfLeader] = bonusesByPost;
  return bonusesOfLeader.flatMap(([item], itemIndex) => {
    if (hasId(excludedItems, item)) return [];
    const shares = bonusesByPost.map((bonusesOfPost) => shareOf(bonusesOfPost, itemIndex));
    return [{ langId, itemName: itemName(item), shares }];
  });
}

/** In a season, each item that cities and buildings yield has its own bonus. */
function seasonBonuses(fame: Fame): LeginJobUpData[] {
  return [...itemShares(fame, 'LegionLevy', OF_CITIES_TEXT), ...itemShares(fame, 'BuildingLevy', OF_BUILDINGS_TEXT)];
}

/** Outside a season, one bonus applies to all that cities yield, and some items of buildings have no bonus. */
function usualBonuses(fame: Fame): LeginJobUpData[] {
  const cityLevy = { langId: PEACE_TEXT, itemName: '', shares: JOBS.map((job) => fame[`LegionLevyPeace${job}`]) };
  const itemsWithoutBonus = TemplateReader.getGameConfig(Setting.NOT_LEVIED);
  return [cityLevy, ...itemShares(fame, 'BuildingLevy', OF_BUILDINGS_TEXT, itemsWithoutBonus)];
}

/** Shows by how much each post increases the levies, the resources that members collect from cities and buildings. */
export class LegionJobUpInfo extends QF_Window<'Legion/win_job'> {
  private fameIndex = 0;
  private rows: LeginJobUpData[] = [];

  constructor() {
    super('Legion/win_job');
    const fames = this.view.getChild('list_fame');
    fames.setRenderer(this, (index: number, item: UiOf<'Legion/win_job.list_fame_item'>) => {
      item.setPage('button', index === this.fameIndex);
      item.getChild('title').text = TemplateReader.getTemplateArray(TemplateReader.FACTION_FAME)[index].fame;
    });
    fames.on('clickitem', this, (item: UiOf<'Legion/win_job.list_fame_item'>) => {
      this.fameIndex = fames.children.indexOf(item);
      this.update();
    });
    this.view.getChild('com_infor').getChild('list_num').setRenderer(this, this.draw);
  }

  /** Shows the requested reputation level, otherwise the legion's current one. Levels count from 1. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const currentLevel = CityData.getFameID();
    const requestedLevel = Number(record?.tab);
    this.fameIndex = currentLevel ? (requestedLevel || currentLevel) - 1 : 0;
    this.update();
    if (currentLevel) this.view.getChild('list_fame').scrollToView(currentLevel - 1);
    return true;
  }

  /** Shows the bonuses at the chosen reputation level. */
  update(): void {
    const fames = TemplateReader.getTemplateArray(TemplateReader.FACTION_FAME);
    const fame = fames[this.fameIndex];
    const isSeason = ManageBasis.CrossServerLogic.isCrossService();
    this.rows = isSeason ? seasonBonuses(fame) : usualBonuses(fame);
    this.view.getChild('list_fame').numItems = fames.length;
    this.view.getChild('com_infor').getChild('list_num').numItems = this.rows.length;
  }

  /** Draws a row with the bonus of each post in percent. */
  private draw(index: number, item: UiOf<'Legion/win_job.com_infor.list_num_item'>): void {
    const { langId, itemName, shares } = this.rows[index];
    item.getChild('btn_title').title = TemplateReader.getLanguageById2(langId, itemName);
    for (const job of JOBS) item.getChild(`text_player_rank${job}`).text = `${shares[job - 1] / 100}%`;
  }
}
