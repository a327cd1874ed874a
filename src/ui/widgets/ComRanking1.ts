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

const PAGE_NUMBER = 3;
const PAGE_UNRANKED = 4;
const PAGE_OWN = 2;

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

  setData(map: Map<number, ComRanking1Data>): void {
    this.map = map;
    this.sorted = sortByDamage([...map.values()]);
    this.view.getChild('list_paiming').numItems = this.sorted.length;
    this.drawRow(this.view.getChild('com_my'), this.ownRecord(), -1);
  }

  override onDisplay(holder?: unknown): boolean {
    if (!holder) return false;
    (holder as UiComponent).addChild(this);
    return true;
  }

  override onHide(): void {
    this.removeFromParent();
  }

  private ownRecord(): ComRanking1Data {
    const existing = this.map.get(ManageBasis.CharData.playerUid);
    if (existing) return existing;
    const record = new ComRanking1Data();
    record.playerUid = ManageBasis.CharData.playerUid;
    record.factionUid = ManageBasis.classes.LegionData.inst.legionID;
    record.name = ManageBasis.CharData.charName;
    return record;
  }

  private drawRow(row: Row, record: ComRanking1Data, position: number): void {
    const isOwnRow = position < 0;
    const heroes = splitList(record.battleHero);
    row.setPage('c_info', heroes.length ? 0 : 1);
    const list = row.getChild('list_hero');
    list.itemRenderer = (index, cell) =>
      ComSlot.setComSlot(cell, `${ComSlot.HERO}:${heroes[index]}:1`, false).setOnClick(false);
    list.numItems = heroes.length;
    row.offAll(this);
    row.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: record.playerUid }));
    const legion = ManageBasis.classes.LegionData.getLegionSimpleInfo(record.factionUid) as
      | { strIconName: string }
      | null
      | undefined;
    row.getChild('text_name').text = legion ? ComFunConfig.getFormatName(legion.strIconName, record.name) : record.name;
    row.setPage('c_bg', isOwnRow ? PAGE_OWN : position % 2);
    const rank = isOwnRow && record.rank ? record.rank - 1 : this.sorted.indexOf(record);
    row.getChild('text_damage').text = rank < 0 ? '--' : ComFunConfig.frameValue(record.damage);
    row.setPage('c_num', rank < 0 ? PAGE_UNRANKED : Math.min(rank, PAGE_NUMBER));
    row.getChild('text_num').text = String(rank + 1);
  }
}

/** Sorts by damage, the highest first. For equal damage, the earlier fight comes first. */
export function sortByDamage(records: ComRanking1Data[]): ComRanking1Data[] {
  return records.sort((a, b) => b.damage - a.damage || a.battleTime - b.battleTime || a.playerUid - b.playerUid);
}
