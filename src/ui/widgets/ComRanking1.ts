import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { Page } from '../framework/Page';
import { ComRanking1Data } from './ComRanking1Data';
import { ComSlot } from './ComSlot';

type Row = UiOf<'Common/damage_row'>;

/** Pages of "c_num". Pages 0 to 2 are the medals of the first three ranks. */
enum RankPage {
  NUMBER = 3,
  UNRANKED,
}
/** Page of "c_bg" for the player's own row. Pages 0 and 1 alternate in the list. */
const OWN_ROW_PAGE = 2;
/** Position of the player's own row, which is below the list. */
const OWN_ROW = -1;

/** Players ranked by damage, for the panel of an event. */
export class ComRanking1 extends Page<'Common/ranking1'> {
  private map = new Map<number, ComRanking1Data>();
  private sorted: ComRanking1Data[] = [];

  constructor() {
    super('Common/ranking1');
    const list = this.view.getChild('list_paiming');
    list.setVirtual();
    list.itemRenderer = (index, row) => this.drawRow(row, this.sorted[index], index);
  }

  /** Shows the players' damage (by player uid), and below the list the player's own. */
  setData(map: Map<number, ComRanking1Data>): void {
    this.map = map;
    this.sorted = sortByDamage([...map.values()]);
    this.view.getChild('list_paiming').numItems = this.sorted.length;
    this.drawRow(this.view.getChild('com_my'), this.ownRecord(), OWN_ROW);
  }

  override onDisplay(holder?: unknown): boolean {
    if (!holder) return false;
    (holder as UiComponent).addChild(this);
    return true;
  }

  override onHide(): void {
    this.removeFromParent();
  }

  /** The player's own damage. Before he has fought, a record without damage. */
  private ownRecord(): ComRanking1Data {
    const existing = this.map.get(ManageBasis.CharData.playerUid);
    if (existing) return existing;
    const record = new ComRanking1Data();
    record.playerUid = ManageBasis.CharData.playerUid;
    record.factionUid = ManageBasis.classes.LegionData.inst.legionID;
    record.name = ManageBasis.CharData.charName;
    return record;
  }

  /** Shows a player with his legion, the heroes with whom he fought, and his rank. A tap opens his profile. */
  private drawRow(row: Row, player: ComRanking1Data, position: number): void {
    const isOwnRow = position === OWN_ROW;
    drawHeroes(row, splitList(player.battleHero));
    row.offAll(this);
    row.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: player.playerUid }));
    row.getChild('text_name').text = nameWithLegion(player);
    row.setPage('c_bg', isOwnRow ? OWN_ROW_PAGE : position % 2);
    const rank = this.rankOf(player, isOwnRow);
    const isRanked = rank > 0;
    row.getChild('text_damage').text = isRanked ? ComFunConfig.frameValue(player.damage) : '--';
    row.setPage('c_num', isRanked ? medalOrNumber(rank) : RankPage.UNRANKED);
    row.getChild('text_num').text = String(rank);
  }

  /** Rank of a player in the list, from 1; 0 for none. */
  private rankOf(player: ComRanking1Data, isOwnRow: boolean): number {
    // The list has only the first ranks and the player's own. His place in it can be better than his rank.
    if (isOwnRow && player.rank) return player.rank;
    return this.sorted.indexOf(player) + 1;
  }
}

function nameWithLegion({ name, factionUid }: ComRanking1Data): string {
  const legion = ManageBasis.classes.LegionData.getLegionSimpleInfo(factionUid) as
    | { strIconName: string }
    | null
    | undefined;
  return legion ? ComFunConfig.getFormatName(legion.strIconName, name) : name;
}

/** Page of "c_num" for a rank from 1: the medals of the first three ranks have the pages 0 to 2. */
function medalOrNumber(rank: number): number {
  return Math.min(rank - 1, RankPage.NUMBER);
}

function drawHeroes(row: Row, heroIds: readonly string[]): void {
  row.setPage('c_info', !heroIds.length);
  const list = row.getChild('list_hero');
  list.itemRenderer = (index, cell) =>
    ComSlot.setComSlot(cell, `${ComSlot.HERO}:${heroIds[index]}:1`, false).setOnClick(false);
  list.numItems = heroIds.length;
}

/** Sorts by damage, the highest first. For equal damage, the earlier fight comes first. */
export function sortByDamage(records: ComRanking1Data[]): ComRanking1Data[] {
  return records.sort((a, b) => b.damage - a.damage || a.battleTime - b.battleTime || a.playerUid - b.playerUid);
}
