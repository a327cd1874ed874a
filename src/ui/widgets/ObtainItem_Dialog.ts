import { percent, propName } from '../../core/attr';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback, type Fn } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { report } from '../../engine/report';
import { slipOf } from '../../engine/slipOf';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiConfig } from '../../engine/ui/UiConfig';
import { UiPackage } from '../../engine/ui/UiPackage';
import { QF_SoundManager } from '../framework/QF_SoundManager';
import { QF_Window } from '../framework/QF_Window';
import { ComSlot } from './ComSlot';
import { isOverRow } from './isOverRow';
import type { GrantedEquip, ObtainItemDialogData } from './ObtainItemDialogData';
import { soulsOf } from './rewardSouls';

type Cell = UiOf<'Common/ObtainItem_Dialog.lst_item_item'>;

interface AgainStatus {
  /** 1 shows the button "try again", which runs the callback that was set by `onCallbackAgain`. */
  status: number;
  curValue?: number;
  needValue?: number;
  text?: string;
}

const STATE_FORGED = 2;
const STATE_ALL_AT_ONCE = 3;
const STATE_PASS_WITH_LEVELS = 5;
const STATE_LEVELS_BOUGHT = 6;

const REWARD_SOUND = 130;
const COUNT_UP_MS = 600;
/** With more rewards than this, the list scrolls. */
const MAX_WITHOUT_SCROLLING = 10;
const GIFT_GAP = 50;
const BAND_BORDER = 25;
const FIXED_NAME = '#80B7BC';
const FIXED_VALUE = '#FFF7E7';

/** The reward window: shows the rewards one after another. */
export class ObtainItem_Dialog extends QF_Window<'Common/ObtainItem_Dialog'> {
  readonly OBTAIN_ITEM_TIMER = 420;

  m_aryItem: (string | GrantedEquip)[] = [];
  m_curShowNum = 0;
  private readonly skipLayer = UiPackage.createComponent('Common/DialogMask')!;
  private readonly usualTitle = this.view.getChild('title').text;
  private record!: ObtainItemDialogData;
  private bonus = false;
  private gifts: string[] = [];
  private fixedProps: string[] = [];
  private onAgainCallback: Callback | null = null;
  private closed: Callback | null = null;
  private againStatus: AgainStatus | null = null;
  private pressPosition: { x: number; y: number } | null = null;

  constructor() {
    super('Common/ObtainItem_Dialog', { maskAlpha: 0.9, mode: 'full' });
    const { view, skipLayer } = this;
    const list = view.getChild('lst_item');
    list.setVirtual();
    list.setRenderer(this, this.drawEntry);
    list.on('down', this, this.onListPress);
    list.on('up', this, this.onListRelease);
    view.getChild('lst_free').touchable = false;
    view.getChild('lst_free').setRenderer(this, this.drawGift);
    view.getChild('lst_textProp').setRenderer(this, this.drawProp);
    view.getChild('btn_confirm').onClick(this, () => this.onClickBack());
    view.getChild('img_toumingbg').onClick(this, () => this.onClickBack());
    view.getChild('btn_back').onClick(this, () => this.onClickBack(true));
    view.getChild('btn_tryagain').onClick(this, this.onAgain);
    view.getChild('btn_equip').onClick(this, this.wearIt);
    view.getChild('com_equip').onClick(this, this.showForged);
    skipLayer.alpha = 0;
    skipLayer.onClick(this, this.skip);
    this.addChild(skipLayer);
    this.resize();
  }

  static onClickEquipByInfo(equip: GrantedEquip): void {
    const randProp = splitList(equip.propStr).map((prop) => ({ prop }));
    openPanel(PanelManageIdx.BAG_EQUIP_DETAIL, { itemID: equip.itemId, uid: equip.equipUid, randProp });
  }

  setStatus(status: AgainStatus): void {
    this.view.setPage('c_button', status.status);
    this.againStatus = status;
  }

  onCallbackAgain(owner: object | null, method: Fn, args: unknown[] = []): void {
    this.onAgainCallback = Callback.of(owner, method, args);
  }

  onCallbackClose(owner: object | null, method: Fn, args: unknown[] = []): void {
    this.closed = Callback.of(owner, method, args);
  }

  pause(): void {
    timer.clear(this, this.revealNext);
  }

  resume(): void {
    if (this.skipLayer.visible) timer.loop(this.OBTAIN_ITEM_TIMER, this, this.revealNext);
  }

  override onDisplay(record: ObtainItemDialogData): boolean {
    if (!ManageBasis.classes.LegionData.isHaveLegion()) {
      const allowedItems = record.item.filter((entry) => !isLegionItem(entry));
      record.item.splice(0, record.item.length, ...allowedItems);
    }
    const entries = [...record.item, ...record.aryEquip];
    if (record.cState !== STATE_FORGED && !entries[0]) {
      report('ObtainItem_Dialog: 奖励为空');
      return false;
    }
    super.onDisplay(record);
    this.record = record;
    this.m_aryItem = entries;
    this.view.setPage('cState', record.cState);
    this.view.setPage('c_result', record.cResult);
    this.prepare(record);
    this.view.setPage('c_first', 0);
    return true;
  }

  override resize(): void {
    super.resize();
    if (!this.skipLayer) return;
    this.skipLayer.setSize(stage.width, stage.height);
    this.addChild(this.skipLayer);
  }

  override closeInterface(): void {
    super.closeInterface();
    guideDone();
    GameEventManager.event(GameEventType.BEGION_TURN_OVER);
    const { closed } = this;
    this.closed = null;
    closed?.run();
  }

  override onHide(): void {
    super.onHide();
    this.view.getChild('lst_item').numItems = 0;
    this.warnOfLegionLimit();
    if (this.record.openType === 1) GameEventManager.event(GameEventType.COMMON_BOXANIMATION_OBTAINITEM_ONHIDE);
    GameEventManager.event(GameEventType.EVENT_SHOW_ACHIEVE);
    const rating = ManageBasis.classes.ComWellComment;
    if (rating && rating.SHOW_COMMON_WELL_COMMENT >= 0) {
      const due = new ComPublicData();
      due.tab = rating.SHOW_COMMON_WELL_COMMENT;
      rating.SHOW_COMMON_WELL_COMMENT = -1;
      ManageBasis.PanelManage.showPanel(PanelManageIdx.COMMON_WELL_COMMENT, due);
    }
  }

  override onHideSuccess(): void {
    super.onHideSuccess();
    GameEventManager.event(GameEventType.COMMON_OBTAINITEM_ONHIDE);
  }

  // Preparing the window

  private prepare(record: ObtainItemDialogData): void {
    const { view } = this;
    view.getChild('title').text = record.title.length > 1 ? record.title : this.usualTitle;
    this.m_curShowNum = 1;
    this.onAgainCallback = this.closed = this.againStatus = this.pressPosition = null;
    view.setPage('c_button', 0);
    this.gifts = record.gift ?? [];
    view.setPage('c_free', this.gifts.length ? 1 : 0);
    this.bonus = record.isAddPer;
    this.skipLayer.visible = false;
    view.getChild('ani_item').visible = false;
    const state = record.cState;
    this.setMaskClick(state !== STATE_FORGED);
    if (state === STATE_FORGED) this.prepareForged(record);
    if (state === STATE_PASS_WITH_LEVELS || state === STATE_LEVELS_BOUGHT) {
      const [before, after] = String(record.param).split(',');
      view.getChild('text_level_desL').text = TemplateReader.getLanguageById(Text.LEVEL_IN_FULL, [before]);
      view.getChild('text_level_desR').text = TemplateReader.getLanguageById(Text.LEVEL_IN_FULL, [after]);
    }
    if (state === STATE_ALL_AT_ONCE) this.m_curShowNum = this.m_aryItem.length;
    if (state !== STATE_FORGED) {
      view.getChild('lst_free').numItems = this.gifts.length;
      this.skipLayer.visible = state !== STATE_ALL_AT_ONCE;
      this.showEntries();
      if (state !== STATE_ALL_AT_ONCE) timer.loop(this.OBTAIN_ITEM_TIMER, this, this.revealNext);
    }
    QF_SoundManager.playOtherSound(REWARD_SOUND);
    const movie = view.getChild('ani_title');
    movie.visible = true;
    movie.setPlaySettings(
      0,
      -1,
      1,
      -1,
      Callback.of(this, () => (movie.visible = false)),
    );
  }

  private prepareForged(record: ObtainItemDialogData): void {
    const { view } = this;
    const row = TemplateReader.getTemplateById(TemplateReader.ITEM, record.Equipid);
    ComSlot.setComSlot(view.getChild('com_equip'), `${ComSlot.ITEM}:${record.Equipid}:0`).setOnClick(false);
    this.fixedProps = [...(ManageBasis.classes.EquipData.parseEquipProp(row?.data).prop ?? [])];
    const columns = Math.max(this.fixedProps.length, record.randProp.length) > 1 ? 2 : 1;
    // An empty entry fills the row, so that the random attributes of the equipment start in a new row.
    if (this.fixedProps.length % 2) this.fixedProps.push('');
    const list = view.getChild('lst_textProp');
    list.numItems = this.fixedProps.length + record.randProp.length;
    list.resizeToFit();
    list.x = Math.round((view.width - list.roomFor(columns).width) / 2);
    const name = view.getChild('text_equip');
    name.text = row?.name ?? '';
    name.color = ResConfig.getTxtQulityColor(row?.quality ?? 1);
  }

  /** Gives the list the size for all entries at once, so that none moves when the next one appears. */
  private showEntries(): void {
    const list = this.view.getChild('lst_item');
    const { width, height } = list.roomFor(Math.min(this.m_aryItem.length, MAX_WITHOUT_SCROLLING));
    list.setSize(width, height);
    const gifts = this.view.getChild('lst_free');
    gifts.resizeToFit();
    const besides = this.gifts.length ? GIFT_GAP + gifts.width : 0;
    list.x = Math.round((this.view.width - width - besides) / 2);
    if (list.scrollPane) {
      list.scrollPane.touchEffect = this.m_aryItem.length > MAX_WITHOUT_SCROLLING;
      list.scrollPane.scrollTop();
    }
    list.numItems = this.m_curShowNum;
    gifts.setXY(list.x + width + GIFT_GAP, list.y);
    this.view.getChild('img_bg_bottom').height =
      Math.max(list.height, this.gifts.length ? gifts.height : 0) + BAND_BORDER;
  }

  // Showing the rewards one by one

  private revealNext(): void {
    const itemCount = this.m_aryItem.length;
    if (this.m_curShowNum >= itemCount) {
      this.skipLayer.visible = false;
      this.endReveal();
      return;
    }
    this.m_curShowNum++;
    if (this.m_curShowNum >= itemCount) this.endReveal();
    const list = this.view.getChild('lst_item');
    list.numItems = this.m_curShowNum;
    list.scrollToView(this.m_curShowNum - 1);
    QF_SoundManager.playOtherSound(REWARD_SOUND);
  }

  private endReveal(): void {
    timer.clear(this, this.revealNext);
    GameEventManager.event(GameEventType.PUB_SHOW_ANI_END);
  }

  private skip(): void {
    this.m_curShowNum = this.m_aryItem.length * 2 + 5;
    this.view.getChild('lst_item').numItems = this.m_aryItem.length;
    this.skipLayer.visible = false;
    this.view.getChild('ani_item').visible = false;
    this.endReveal();
  }

  private drawEntry(index: number, cell: Cell): void {
    const entry = this.m_aryItem[index];
    const group = cell.getChild('group_item');
    const pop = cell.getTransition('trs_scale');
    cell.offAll(this);
    pop.stop();
    const isNew = index === this.m_curShowNum - 1 && this.skipLayer.visible && this.record.cState !== STATE_ALL_AT_ONCE;
    if (!isNew) {
      this.draw(cell, entry);
      return;
    }
    group.visible = false;
    ComSlot.clear(cell);
    timer.once(1, this, this.appear, [index, cell, entry], false);
  }

  /** Shows an entry with a flash at its place. */
  private appear(index: number, cell: Cell, entry: string | GrantedEquip): void {
    if (!cell.onStage) return;
    const flash = this.view.getChild('ani_item');
    const picture = cell.getChild('loader_content');
    const middle = picture.localToStage(picture.width / 2, picture.height / 2);
    const place = this.view.stageToLocal(middle.x, middle.y);
    flash.setXY(place.x - flash.width / 2, place.y - flash.height / 2);
    flash.visible = true;
    flash.setPlaySettings(
      0,
      -1,
      1,
      -1,
      Callback.of(this, () => {
        flash.visible = false;
        if (index === this.m_aryItem.length - 1) this.skipLayer.visible = false;
      }),
    );
    this.draw(cell, entry);
    cell.getTransition('trs_scale').play();
  }

  private draw(cell: Cell, entry: string | GrantedEquip): void {
    cell.getChild('group_item').visible = true;
    const side = cell.getChild('ani_side');
    side.visible = false;
    if (typeof entry !== 'string') {
      ComSlot.createEx(cell, { itemID: entry.itemId, itemValue: 1 });
      cell.onClick(this, ObtainItem_Dialog.onClickEquipByInfo, [entry]);
      return;
    }
    const [kind, id, count, owned] = entry.split(':').map(Number);
    const unitKind = GameDataConfig.formatCostType(kind);
    if (unitKind === GameDataConfig.COST_TYPE_HERO || unitKind === GameDataConfig.COST_TYPE_ARMY) {
      if (owned === 1) {
        ComSlot.createEx(cell, { ...soulsOf(kind, id, count), isClick: true });
        return;
      }
      const hero = unitKind === GameDataConfig.COST_TYPE_HERO;
      const row = TemplateReader.getTemplateById(hero ? TemplateReader.HERO : TemplateReader.ARMY, id) as
        | { potential: number; quality?: number }
        | undefined;
      const slot = ComSlot.setComSlot(cell, `${unitKind}:${id}:0`, false);
      slot.setcolorByQuality(Number(hero ? row?.potential : row?.quality) + 1);
      // `setComSlot` would show the number of heroes or troops as their level, so set it separately.
      if (kind !== GameDataConfig.COST_TYPE_HERO_STAR && count > 1) slot.setNum(count);
      side.visible = true;
      return;
    }
    const slot = ComSlot.setComSlot(cell, entry, count > 0);
    if (id === GameDataConfig.RESOURCE_ID_EXP && this.bonus)
      slot.showSetExp(count, ManageBasis.classes.ActivityGetBackLogic.rate);
    if (this.record.cState === STATE_ALL_AT_ONCE && owned)
      ManageBasis.TweenEffect?.playNum(count, owned, cell.getChild('text_num'), COUNT_UP_MS, false);
  }

  private drawGift(index: number, slot: UiOf<'Common/Com_Slot_Default'>): void {
    slot.setPage('c_free', 1);
    ComSlot.setComSlot(slot, this.gifts[index]).setShowName(true);
  }

  private drawProp(index: number, row: UiOf<'Common/ObtainItem_Dialog.lst_textProp_item'>): void {
    const fixed = index < this.fixedProps.length;
    const random = fixed ? null : this.record.randProp[index - this.fixedProps.length];
    const text = fixed ? this.fixedProps[index] : random!.prop;
    const name = row.getChild('text_prop');
    const flat = row.getChild('text_value');
    const share = row.getChild('text_valuePercent');
    const [attribute] = Object.entries(text ? (ComFunConfig.StringToAttributes(text) ?? {}) : {});
    if (!attribute) {
      name.text = flat.text = share.text = '';
      return;
    }
    const [key, value] = attribute;
    const color = random
      ? ManageBasis.classes.EquipData.inst.getRandPropColor(this.record.Equipid, text) || FIXED_VALUE
      : '';
    name.color = color || FIXED_NAME;
    flat.color = share.color = color || FIXED_VALUE;
    name.text = (random ? TemplateReader.getLanguageById(Text.RANDOM) : '') + propName(key, value.type);
    flat.text = value.base ? `+${value.base}` : '';
    share.text =
      (value.Per ? `+${percent(value.Per)}%` : '') +
      (random?.isMax ? TemplateReader.getLanguageById(Text.HIGHEST_VALUE) : '');
  }

  // Taps

  private onClickBack(back = false): void {
    if (this.record.cState === STATE_FORGED && !back) return;
    this.closeInterfaceAndRestore();
  }

  private onListPress(info: PointerInfo): void {
    this.pressPosition = { x: info.stageX, y: info.stageY };
  }

  /** A tap beside the entries closes the window; dragging a long list does not. */
  private onListRelease(info: PointerInfo): void {
    const isTap = !this.pressPosition || slipOf(this.pressPosition, info) < UiConfig.dragDistance;
    this.pressPosition = null;
    if (!isOverRow(this.view.getChild('lst_item'), info) && (this.m_aryItem.length < MAX_WITHOUT_SCROLLING || isTap))
      this.onClickBack();
  }

  private onAgain(): void {
    const { onAgainCallback: again, againStatus: lack } = this;
    this.onAgainCallback = null;
    if (again) again.run();
    else if (lack?.text && Number(lack.curValue) < Number(lack.needValue)) prompt(lack.text);
  }

  private wearIt(): void {
    ManageBasis.PanelManage.Jump(
      `-1:${PanelManageIdx.BAG_DLG}`,
      `tab:3,close:1,reopen:0,focusUid:${this.record.EquipUid}`,
      this,
    );
  }

  private showForged(): void {
    const { Equipid, EquipUid, randProp } = this.record;
    openPanel(PanelManageIdx.BAG_EQUIP_DETAIL, { itemID: Equipid, uid: EquipUid, randProp });
  }

  /** Tells the player that legion experience above the daily limit is lost. */
  private warnOfLegionLimit(): void {
    const gained = this.m_aryItem.reduce((sum, entry) => {
      const [kind, id, count] = typeof entry === 'string' ? entry.split(':').map(Number) : [];
      return kind === ComSlot.ITEM && id === GameDataConfig.RESOURCE_ID_LEGION_EXP ? sum + count : sum;
    }, 0);
    const legion = ManageBasis.classes.LegionData;
    // The server sends the remaining limit before it sends the reward, so 0 means that the limit is reached.
    if (gained > 0 && legion.inst.m_nDaySurplusExp <= 0) prompt(legion.isHaveLegion() ? 601369 : 601460);
  }
}

function isLegionItem(entry: string): boolean {
  const [kind, id] = entry.split(':').map(Number);
  return (
    kind === ComSlot.ITEM &&
    Number(TemplateReader.getTemplateById(TemplateReader.ITEM, id)?.type) === GameDataConfig.ITEM_TYPE_LEGION
  );
}
