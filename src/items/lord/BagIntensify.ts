import { explain } from '../../core/explain';
import { ComFunConfig } from '../../core/ComFunConfig';
import { canPay, affordableSteps } from '../../core/costs';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { report } from '../../engine/report';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showPrices, showSource } from '../../ui/widgets/costLine';
import { BagLogic } from '../BagLogic';
import { EquipData } from '../EquipData';
import { LEVELS_SEEN } from '../equipDots';
import { intensifySteps } from '../equipRules';
import { POSITIONS } from '../lordSuits';
import { placeName } from '../names';
import type { BagIntensifyData } from './lordRecords';

const { API } = Proto;
const HELP_TEXT = 9900245;
const SLOT_OF_TEXT = 4001080;
const LEVEL_TEXT = 4001084;
const WEAR_ALL_TEXT = 4001086;
const PLACES = GameDataConfig.LORD_EQUIPPOSITION_COUNT;
const SEVERAL = 5;
const ALL = 0;

const levelRow = (id: number) => TemplateReader.getTemplateById<string>(TemplateReader.EQUIPPOSITION, id);

/** Window to raise the levels of the places of a suit, such as weapon and helmet. Each level improves attributes. */
export class BagIntensify extends QF_Window<'Bag/win_strengthen'> {
  private suit = 1;
  private place = 1;
  private m_MaxIntensify = 0;

  constructor() {
    super('Bag/win_strengthen');
    const { view } = this;
    const suits = view.getChild('list_suit');
    suits.setRenderer(this, this.drawSuit);
    suits.on('clickitem', this, () => this.chooseSuit(suits.selectedIndex + 1));
    const places = view.getChild('list_position');
    places.setRenderer(this, this.drawPlace);
    places.on('clickitem', this, () => {
      this.place = places.selectedIndex + 1;
      this.updateProp();
    });
    view.getChild('btn_up').onClick(this, this.onClickUp, [1]);
    view.getChild('btn_upmore').onClick(this, this.onClickUp, [SEVERAL]);
    view.getChild('btn_upall').onClick(this, this.onClickUp, [ALL]);
    view.getChild('btn_relation').onClick(this, this.onClickResonance);
    view.getChild('btn_equip').onClick(this, this.onClickPiece);
    view.getChild('btn_help').onClick(this, () => explain(HELP_TEXT, view.getChild('btn_help')));
  }

  private get worn(): number {
    return EquipData.inst.wornPieces(this.suit).length;
  }

  override onDisplay(record: BagIntensifyData): boolean {
    super.onDisplay(record);
    const levels = TemplateReader.getTemplateArray(TemplateReader.EQUIPPOSITION).map(({ lv }) => lv);
    this.m_MaxIntensify = Math.min(numberSetting(Setting.LEVELS_PER_PLAYER_LEVEL) * CharData.lv, Math.max(...levels));
    this.suit = record.suitId || 1;
    this.place = POSITIONS.find((place) => EquipData.inst.getCurSuitEquip(this.suit, place)) ?? 1;
    this.updateSuitList();
    const line = this.view.getChild('img_prop');
    Object.assign(BagLogic.IntenPos, line.localToStage(line.width / 2, 0));
    for (const code of [API.ProtoSmithy_IntensifyOnePartReq, API.ProtoSmithy_IntensifyAllPartReq])
      GameEventManager.onMsg(code, this, this.updateSuitList);
    GameEventManager.on(GameEventType.INTENSIFY_UPVALUE, this, this.showGainedLevels);
    return true;
  }

  /**
   * The levels of the shown suit count as seen, which would remove its red dot. Keeps the dot while a level can be
   * raised.
   */
  protected override belongingsChanged(): void {
    const { suit } = this;
    const dot = this.view
      .getChild('list_suit')
      .rowAt(suit - 1)
      ?.getChild('img_dot');
    const hadDot = dot?.visible;
    this.updateSuitList();
    if (hadDot) dot!.visible = EquipData.inst.haveCanIntensify(suit, true);
  }

  override onHide(): void {
    super.onHide();
    GameEventManager.event(GameEventType.BAG_EQUIP_INTENSIFY_RED_UPDATE);
  }

  // Lists of the suits and of their places, such as weapon and helmet

  private updateSuitList(): void {
    const { view, suit } = this;
    const { inst } = EquipData;
    const suits = view.getChild('list_suit');
    suits.numItems = inst.suitIds.length;
    suits.selectedIndex = suit - 1;
    const places = view.getChild('list_position');
    places.numItems = PLACES;
    places.selectedIndex = this.place - 1;
    const upgradeAll = view.getChild('btn_upall');
    upgradeAll.visible = this.worn > 0;
    showPrices([view.getChild('com_costAll')], this.worn ? this.upgradeFor(ALL).cost : '');
    upgradeAll.setPage('c_ani', inst.haveCanIntensify(suit, true));
    view.getChild('btn_relation').title = TemplateReader.getLanguageById(Text.RESONANCE_LEVEL, [
      this.worn === PLACES ? inst.getCurSuitResonance(suit) : 0,
    ]);
    this.updateProp();
  }

  private drawSuit(index: number, tab: UiOf<'Bag/win_strengthen.list_suit_item'>): void {
    const suit = index + 1;
    const { inst } = EquipData;
    const open = inst.isOpenBySuitId(suit);
    tab.setPage('c_type', index);
    tab.setPage('c_num', open ? 0 : 2);
    tab.getChild('img_dot').visible = inst.haveCanIntensify(suit, false);
    tab.getChild('title').text = ComFunConfig.frameColorCurrAndNeed(inst.wornPieces(suit).length, PLACES);
    if (!open)
      tab.getChild('text_lock').text = TemplateReader.getLanguageById(Text.PLACE_OPENS_AT_LEVEL, [
        TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, inst.m_suitArr[index])?.lv,
      ]);
  }

  private drawPlace(index: number, entry: UiOf<'Bag/position_entry'>): void {
    const place = index + 1;
    const { inst } = EquipData;
    const piece = inst.getCurSuitEquip(this.suit, place);
    entry.icon = `ui://Bag/equip_${place}`;
    entry.setPage('c_red', inst.isIntensityRedp(this.suit, place, true));
    entry.setPage('c_type', piece ? 1 : 0);
    const name = entry.getChild('text_quip');
    name.text = piece ? String(piece.temItem?.name) : placeName(place);
    name.color = piece ? ComFunConfig.getColorOfQuality(piece.temItem?.quality ?? 1) : GameDataConfig.RGB_C_WHITE;
    entry.getChild('text_lv').text = TemplateReader.getLanguageById(Text.COUNT_OF_MOST, [
      inst.getCurSuitIntensify(this.suit, place),
      this.m_MaxIntensify,
    ]);
    if (piece) ComSlot.setComSlot(entry.getChild('com_slot'), `${ComSlot.ITEM}:${piece.itemID}:0`).setOnClick(false);
  }

  private chooseSuit(suit: number): void {
    if (EquipData.inst.isOpenBySuitId(suit, true)) {
      this.suit = suit;
      this.updateSuitList();
    } else this.view.getChild('list_suit').selectedIndex = this.suit - 1;
  }

  // Details of the selected place of the suit

  private updateProp(): void {
    const { view, suit, place } = this;
    const { inst } = EquipData;
    const id = inst.getIntensifyId(suit, place);
    const row = levelRow(id);
    const next = levelRow(id + 1);
    if (!row) {
      report(`no intensify level ${id}`);
      return;
    }
    view.getChild('text_name').text = TemplateReader.getLanguageById(SLOT_OF_TEXT, [placeName(place)]);
    const piece = inst.getCurSuitEquip(suit, place);
    view.setPage('c_on', piece ? 1 : 0);
    if (piece) {
      const slot = view.getChild('btn_equip');
      ComSlot.setComSlot(slot, `${ComSlot.ITEM}:${piece.itemID}:1`, false).setOnClick(false);
      slot.getChild('text_lv').text = `+${inst.getCurSuitIntensify(suit, place)}`;
    }
    view.setPage('c_state', next ? 0 : 1);
    this.drawAttributes(
      EquipData.parseProp(String(row[`prop${place}`])),
      next && EquipData.parseProp(String(next[`prop${place}`])),
    );
    this.drawCosts('list_cost', this.upgradeFor(1).cost);
    const several = this.upgradeFor(SEVERAL);
    this.drawCosts('list_costMore', several.cost);
    view.getChild('btn_upmore').title = TemplateReader.getLanguageById2(Text.RAISE_TIMES, several.count);
    const level = view.getChild('com_lv');
    level.setPage('c_max', next ? 0 : 1);
    level.getChild('text_prop').text = TemplateReader.getLanguageById(LEVEL_TEXT);
    level.getChild('text_value').text = String(row.lv);
    level.getChild('text_valueNext').text = String(Number(row.lv) + 1);
    GameLocalStorage.setItem(LEVELS_SEEN + suit, String(CharData.time));
  }

  private drawAttributes(now: string[], next: string[] | undefined): void {
    const list = this.view.getChild('list_prop');
    list.itemRenderer = (index: number, line: UiOf<'Bag/win_strengthen.list_prop_item'>) => {
      const current = EquipData.StringToAttributes(now[index]);
      const later = next?.[index] ? EquipData.StringToAttributes(next[index]) : null;
      line.setPage('c_type', 0);
      line.setPage('c_max', later ? 0 : 1);
      line.getChild('text_prop').text = current.name;
      line.getChild('text_valuePercent').text = current.Per;
      line.getChild('text_value').text = current.base || '+0';
      if (!later) return;
      line.getChild('text_valuePercentN').text = later.Per;
      line.getChild('text_valueNext').text = later.base || '+0';
    };
    list.numItems = now.length;
  }

  private drawCosts(name: 'list_cost' | 'list_costMore', price: string): void {
    const costs = splitList(price);
    const list = this.view.getChild(name);
    list.itemRenderer = (index: number, item: UiOf<'Bag/intensify_cost'>) => {
      const cost = costs[index];
      item.getChild('text_cost').text = ComFunConfig.frameColorCurrItem2(cost);
      const slot = item.getChild('btn_item');
      ComSlot.setComSlot(slot, cost, false).setOnClick(false);
      slot.offAll(this).onClick(this, () => showSource(cost));
    };
    list.numItems = costs.length;
  }

  /** Shows the number of gained levels above each place. */
  private showGainedLevels(risen: { PosId: number; Value: number }[]): void {
    for (const { PosId, Value } of risen) {
      const entry = this.view.getChild('list_position').rowAt(PosId - 1) as UiOf<'Bag/position_entry'> | null;
      const text = entry?.getChild('text_lv');
      if (text)
        ManageBasis.TweenEffect?.createResValueUpdate(
          Value,
          text.x + text.width / 2,
          text.y - 20,
          entry,
          GameDataConfig.RGB_C_GREEN,
        );
    }
  }

  // Buttons that raise levels

  /** Number of levels that a button raises now, and their cost. `count` is 1, `SEVERAL` or `ALL`. */
  private upgradeFor(count: number): { count: number; cost: string } {
    const { suit, place } = this;
    const { inst } = EquipData;
    const places = count === ALL ? POSITIONS.filter((one) => inst.getCurSuitEquip(suit, one)) : [place];
    const levels = Object.fromEntries(places.map((one) => [one, inst.getCurSuitIntensify(suit, one)]));
    // Always include the next level: the server checks whether the player may have it.
    const highestLevel = Math.max(this.m_MaxIntensify, 1 + Math.min(...Object.values(levels)));
    const rules = { suit, levels, places, count: count || 1, most: highestLevel };
    return affordableSteps(
      ...intensifySteps(rules, (id) => TemplateReader.getTemplateById(TemplateReader.EQUIPPOSITION, id)),
    );
  }

  private onClickUp(count: number): void {
    const { suit: suitId, place: partId } = this;
    if (count === ALL && !this.worn) {
      prompt(Text.WEAR_FIRST);
      return;
    }
    const missing = splitList(this.upgradeFor(count).cost).find((cost) => !canPay(cost));
    if (missing) showSource(missing);
    else if (count === ALL) BagLogic.sendIntensifyAllPartReq({ suitId });
    else BagLogic.sendIntensifyOnePartReq({ suitId, partId, count });
  }

  private onClickResonance(): void {
    const { suit: suitId } = this;
    if (this.worn < PLACES) prompt(WEAR_ALL_TEXT);
    else openPanel(PanelManageIdx.BAG_RESONANCE_PROP, { suitId, oldlv: EquipData.inst.getCurSuitResonance(suitId) });
  }

  private onClickPiece(): void {
    const piece = EquipData.inst.getCurSuitEquip(this.suit, this.place);
    if (piece)
      openPanel(PanelManageIdx.BAG_EQUIP_DETAIL, {
        ...piece,
        intensify: EquipData.inst.getCurSuitIntensify(this.suit, this.place),
      });
  }
}
