import { explain } from '../../core/explain';
import { ComFunConfig } from '../../core/ComFunConfig';
import { canPay } from '../../core/costs';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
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
import { POSITIONS } from '../lordSuits';
import { placeName } from '../names';
import { type BagIntensifyData, SuitTab } from './lordRecords';
import { ALL, ONE, SEVERAL, highestPlaceLevel, upgradeFor } from './placeUpgrades';
import { drawAttributes, drawCosts, showLevel } from './placeDetails';

const { API } = Proto;
const HELP_TEXT = 9900245;
const SLOT_OF_TEXT = 4001080;
const WEAR_ALL_TEXT = 4001086;
const PLACE_COUNT = GameDataConfig.LORD_EQUIPPOSITION_COUNT;
/** Argument of red dots that also appear if the player has already seen today that a level can be raised. */
const EVEN_IF_SEEN = true;
/** Distance between the level of a place and the text about gained levels above it. */
const ABOVE_LEVEL = 20;

const levelRow = (id: number) => TemplateReader.getTemplateById<string>(TemplateReader.EQUIPPOSITION, id);

/**
 * Window to raise the levels of the places of a suit, such as weapon and helmet. Each level improves attributes, and
 * stays when the player puts another piece there. The levels of all places together give resonance, another bonus.
 *
 * `updateSuitList` draws the suits and their places, and `updateProp` the details of the selected place. Both run again
 * after each reply of the server.
 */
export class BagIntensify extends QF_Window<'Bag/win_strengthen'> {
  private suit = 1;
  /** The selected place of the suit, such as 2 for the helmet. */
  private place = 1;
  /** Highest level that the player's own level allows for a place. */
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
    view.getChild('btn_up').onClick(this, this.onClickUp, [ONE]);
    view.getChild('btn_upmore').onClick(this, this.onClickUp, [SEVERAL]);
    view.getChild('btn_upall').onClick(this, this.onClickUp, [ALL]);
    view.getChild('btn_relation').onClick(this, this.onClickResonance);
    view.getChild('btn_equip').onClick(this, this.onClickPiece);
    view.getChild('btn_help').onClick(this, () => explain(HELP_TEXT, view.getChild('btn_help')));
  }

  private get wornCount(): number {
    return EquipData.inst.wornPieces(this.suit).length;
  }

  /** Opens the window for a suit and selects the first place with a piece. */
  override onDisplay(record: BagIntensifyData): boolean {
    super.onDisplay(record);
    this.m_MaxIntensify = highestPlaceLevel();
    this.suit = record.suitId || 1;
    this.place = POSITIONS.find((place) => EquipData.inst.getCurSuitEquip(this.suit, place)) ?? 1;
    this.updateSuitList();
    // The texts about gained attributes float up from here.
    const line = this.view.getChild('img_prop');
    Object.assign(BagLogic.IntenPos, line.localToStage(line.width / 2, 0));
    for (const code of [API.ProtoSmithy_IntensifyOnePartReq, API.ProtoSmithy_IntensifyAllPartReq])
      GameEventManager.onMsg(code, this, this.updateSuitList);
    GameEventManager.on(GameEventType.INTENSIFY_UPVALUE, this, this.showGainedLevels);
    return true;
  }

  /**
   * Redraws the window after the player's money or items have changed. The shown suit keeps its red dot as long as the
   * player can raise a level.
   */
  protected override belongingsChanged(): void {
    const { suit } = this;
    const suitTab = this.view.getChild('list_suit').rowAt(suit - 1);
    const dot = suitTab?.getChild('img_dot');
    const hadDot = dot?.visible;
    // Removes the dot, because the player has seen the levels by now.
    this.updateSuitList();
    if (hadDot) dot!.visible = EquipData.inst.haveCanIntensify(suit, EVEN_IF_SEEN);
  }

  override onHide(): void {
    super.onHide();
    GameEventManager.event(GameEventType.BAG_EQUIP_INTENSIFY_RED_UPDATE);
  }

  // Lists of the suits and of their places, such as weapon and helmet

  /** Draws the suits, the places of the selected one, and the details of the selected place. */
  private updateSuitList(): void {
    const { view, suit, wornCount } = this;
    const { inst } = EquipData;
    const suits = view.getChild('list_suit');
    suits.numItems = inst.suitIds.length;
    // Suits and their places are numbered from 1.
    suits.selectedIndex = suit - 1;
    const places = view.getChild('list_position');
    places.numItems = PLACE_COUNT;
    places.selectedIndex = this.place - 1;
    const upgradeAll = view.getChild('btn_upall');
    upgradeAll.visible = wornCount > 0;
    // The price of one more level for every place with a piece.
    showPrices([view.getChild('com_costAll')], wornCount ? upgradeFor(suit, this.place, ALL).cost : '');
    // Highlighted if a level can rise now, even if the player has seen the levels of this suit today.
    upgradeAll.setPage('c_ani', inst.haveCanIntensify(suit, EVEN_IF_SEEN));
    // Only a complete suit has resonance, a bonus for the levels of all places.
    const resonance = wornCount === PLACE_COUNT ? inst.getCurSuitResonance(suit) : 0;
    view.getChild('btn_relation').title = TemplateReader.getLanguageById(Text.RESONANCE_LEVEL, [resonance]);
    this.updateProp();
  }

  /** Draws the tab of a suit: the number of worn pieces, or the level from which on the player can use the suit. */
  private drawSuit(index: number, tab: UiOf<'Bag/win_strengthen.list_suit_item'>): void {
    const suit = index + 1;
    const { inst } = EquipData;
    const isOpen = inst.isOpenBySuitId(suit);
    tab.setPage('c_type', index);
    tab.setPage('c_num', isOpen ? SuitTab.PIECES : SuitTab.LOCKED);
    tab.getChild('img_dot').visible = inst.haveCanIntensify(suit);
    tab.getChild('title').text = ComFunConfig.frameColorCurrAndNeed(inst.wornPieces(suit).length, PLACE_COUNT);
    if (isOpen) return;
    // The row of this feature names the player level that unlocks it.
    const unlockingFeature = TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, inst.m_suitArr[index]);
    tab.getChild('text_lock').text = TemplateReader.getLanguageById(Text.PLACE_OPENS_AT_LEVEL, [unlockingFeature?.lv]);
  }

  /** Draws a place of the suit, such as the helmet: its piece or its name, and its level. */
  private drawPlace(index: number, entry: UiOf<'Bag/position_entry'>): void {
    const place = index + 1;
    const { inst } = EquipData;
    const piece = inst.getCurSuitEquip(this.suit, place);
    entry.icon = `ui://Bag/equip_${place}`;
    // Marked if the level can rise now, even if the player has seen the levels of this suit today.
    entry.setPage('c_red', inst.isIntensityRedp(this.suit, place, EVEN_IF_SEEN));
    entry.setPage('c_type', !!piece);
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

  /** Shows the selected place: its piece, and its attributes now and at the next level. */
  private updateProp(): void {
    const { view, suit, place } = this;
    // Row of the place's present level. The next row belongs to the next level.
    const id = EquipData.inst.getIntensifyId(suit, place);
    const row = levelRow(id);
    const nextRow = levelRow(id + 1);
    if (!row) {
      report(`no intensify level ${id}`);
      return;
    }
    view.getChild('text_name').text = TemplateReader.getLanguageById(SLOT_OF_TEXT, [placeName(place)]);

    const piece = EquipData.inst.getCurSuitEquip(suit, place);
    view.setPage('c_on', !!piece);
    if (piece) {
      const slot = view.getChild('btn_equip');
      ComSlot.setComSlot(slot, `${ComSlot.ITEM}:${piece.itemID}:1`, false).setOnClick(false);
      slot.getChild('text_lv').text = `+${EquipData.inst.getCurSuitIntensify(suit, place)}`;
    }

    const isHighest = !nextRow;
    view.setPage('c_state', isHighest);
    const attributesOf = (level: Record<string, string>) => EquipData.parseProp(String(level[`prop${place}`]));
    drawAttributes(view, attributesOf(row), nextRow && attributesOf(nextRow));

    // The costs of one level and of several, and how many levels the second button raises now.
    drawCosts(view.getChild('list_cost'), upgradeFor(suit, place, ONE).cost);
    const several = upgradeFor(suit, place, SEVERAL);
    drawCosts(view.getChild('list_costMore'), several.cost);
    view.getChild('btn_upmore').title = TemplateReader.getLanguageById2(Text.RAISE_TIMES, several.count);
    showLevel(view, Number(row.lv), isHighest);
    // From now on, levels that the player could raise in this suit cause no red dot until tomorrow.
    GameLocalStorage.setItem(LEVELS_SEEN + suit, String(CharData.time));
  }

  /** Shows the number of gained levels above each place. */
  private showGainedLevels(gains: { PosId: number; Value: number }[]): void {
    for (const { PosId: place, Value: levelCount } of gains) {
      const entry = this.view.getChild('list_position').rowAt(place - 1) as UiOf<'Bag/position_entry'> | null;
      const levelText = entry?.getChild('text_lv');
      if (!levelText) continue;
      const x = levelText.x + levelText.width / 2;
      const y = levelText.y - ABOVE_LEVEL;
      ManageBasis.TweenEffect.createResValueUpdate(levelCount, x, y, entry, GameDataConfig.RGB_C_GREEN);
    }
  }

  // Buttons that raise levels

  /**
   * Raises the selected place by `count` levels, or all places. If the player cannot pay, shows where to get the items.
   */
  private onClickUp(count: number): void {
    const { suit: suitId, place: partId } = this;
    if (count === ALL && !this.wornCount) {
      prompt(Text.WEAR_FIRST);
      return;
    }
    const missing = splitList(upgradeFor(suitId, partId, count).cost).find((cost) => !canPay(cost));
    if (missing) showSource(missing);
    else if (count === ALL) BagLogic.sendIntensifyAllPartReq({ suitId });
    else BagLogic.sendIntensifyOnePartReq({ suitId, partId, count });
  }

  private onClickResonance(): void {
    const { suit: suitId } = this;
    if (this.wornCount < PLACE_COUNT) prompt(WEAR_ALL_TEXT);
    else openPanel(PanelManageIdx.BAG_RESONANCE_PROP, { suitId, oldlv: EquipData.inst.getCurSuitResonance(suitId) });
  }

  private onClickPiece(): void {
    const { suit, place } = this;
    const piece = EquipData.inst.getCurSuitEquip(suit, place);
    if (!piece) return;
    const intensify = EquipData.inst.getCurSuitIntensify(suit, place);
    openPanel(PanelManageIdx.BAG_EQUIP_DETAIL, { ...piece, intensify });
  }
}
