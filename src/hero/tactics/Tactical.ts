import { propName } from '../../core/attr';
import type { ComPublicData } from '../../core/ComPublicData';
import { canPay, costCount } from '../../core/costs';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { itemName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Page } from '../../ui/framework/Page';
import { Proto } from '../../proto/Proto';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showCost, showPrice, showSource } from '../../ui/widgets/costLine';
import { findStep, isOpen, type MethodRow, methodRow, TacticalData, type TacticalGrant, unitOf } from './TacticalData';
import { TacticalLogic } from './TacticalLogic';
import { showSkill, showUnit, SITES, skillText, uidAt } from './tacticParts';
import { stepKey, tacticOf } from './tacticRules';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const { API } = Proto;
const TABS = [Text.HERO_UNITS, Text.TROOP_UNITS];
const TIPS: TextId[] = [212071, 212072];
const UNLOCK_TEXT = 920019;
/** `cost` of a tactic that cannot be bought. */
const NOT_FOR_SALE = '-1';
const UNLOCKED = 0;
const LOCKED = 1;
const CLOSED = 2;

function drawGrant({ name, type, base }: TacticalGrant, item: UiOf<'Bag/Method.lst_method_item.lst_prop_item'>): void {
  item.getChild('text_prop').text = propName(name, type);
  item.getChild('text_value').text = base > 0 ? `+${base}` : '';
}

/** The page of tactics. Tactics are formations that strengthen the whole army. */
export class Tactical extends Page<'Bag/Method'> {
  private type = 1;
  private rows: MethodRow[] = [];

  constructor() {
    super('Bag/Method');
    const types = this.view.getChild('lst_type');
    types.setRenderer(this, this.drawType);
    const list = this.view.getChild('lst_method');
    types.on('clickitem', this, () => {
      this.showType(types.selectedIndex);
      list.scrollToView(0);
    });
    list.setVirtual();
    list.setRenderer(this, this.drawTactic);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const types = this.view.getChild('lst_type');
    this.showType(0);
    types.selectedIndex = record?.smallTab ?? 0;
    if (types.selectedIndex > 0) this.showType(types.selectedIndex);
    GameEventManager.on(GameEventType.TACTICAL_REDUPDATE, this, this.update);
    for (const code of [
      API.ProtoTactical_TacticalUnlockAssistedSiteReq,
      API.ProtoTactical_TacticalUnlockTacticalReq,
      API.ProtoTactical_TacticalGetInfoReq,
      API.ProtoTactical_TacticalUpgradeTacticalReq,
      API.ProtoTactical_TacticalReplaceAllHeroReq,
    ])
      GameEventManager.onMsg(code, this, this.update);
    return true;
  }

  private showType(index: number): void {
    const troops = FunctionManageIdx.ARMY_TACTICAL;
    if (index > 0 && !FunctionManage.inst.IsOpen(troops)) {
      this.view.getChild('lst_type').selectedIndex = 0;
      prompt(Text.OPENS_AT_LEVEL, FunctionManage.inst.getOpenLV(troops));
      return;
    }
    this.type = index + 1;
    this.view.getChild('text_tips').text = TemplateReader.getLanguageById(TIPS[index]);
    this.update();
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  update(): void {
    this.rows = TacticalData.inst.getAryTacticalByType(this.type);
    this.view.getChild('lst_type').numItems = TABS.length;
    this.view.getChild('lst_method').numItems = this.rows.length;
  }

  private drawType(index: number, item: UiOf<'Bag/Method.lst_type_item'>): void {
    item.getChild('title').text = TemplateReader.getLanguageById(TABS[index]);
    item.setPage('c_reddot', TacticalData.inst.getRedPByType(index + 1));
  }

  private drawTactic(index: number, item: UiOf<'Bag/Method.lst_method_item'>): void {
    const row = this.rows[index];
    const record = TacticalData.inst.MapTactical[row.id];
    const state = !isOpen(row) ? CLOSED : record ? UNLOCKED : LOCKED;
    const open = (info?: PointerInfo) => {
      info?.stop();
      this.openTactic(row, index);
    };
    item.setPage('c_state', state);
    item.getChild('icon').icon = ResConfig.getTacticalIcon(row.icon);
    item.getChild('title').text = record
      ? TemplateReader.getLanguageById2(Text.NAME_AND_LEVEL, row.name, record.lv)
      : row.name;
    item.getChild('text_lock').text = TemplateReader.getLanguageById2(
      Text.OPENS_AT_LEVEL,
      FunctionManage.inst.getOpenLV(row.functionid),
    );
    const level = record ? Number(findStep(stepKey(record))?.skilllv) : row.maxlv;
    showSkill(item.getChild('btn_skill'), row.skill, level);
    item.getChild('lbl_skill').title = skillText(row.skill, level);
    item.showRedPoint(state === UNLOCKED && TacticalData.isShowRedP(1, row.id));
    item.offAll(this);
    item.onClick(this, open);
    // A tap on the skill's text must not open the tactic, because the player may be scrolling the text.
    item
      .getChild('lbl_skill')
      .offAll(this)
      .onClick(this, (info: PointerInfo) => info.stop());
    if (state === UNLOCKED) this.drawSites(row, item);
    else this.drawPrice(row.cost, state === LOCKED && row.cost !== NOT_FOR_SALE, item, open);
  }

  private drawSites(row: MethodRow, item: UiOf<'Bag/Method.lst_method_item'>): void {
    const sites = item.getChild('lst_hero');
    sites.itemRenderer = (i: number, site: UiOf<'Bag/Method.lst_method_item.lst_hero_item'>) =>
      this.drawSite(row.id + SITES[i], site);
    sites.numItems = SITES.length;
    const grants = TacticalData.getAryPropByTactical(TacticalData.inst.MapTactical[row.id]);
    const list = item.getChild('lst_prop');
    list.itemRenderer = (i: number, line: UiOf<'Bag/Method.lst_method_item.lst_prop_item'>) =>
      drawGrant(grants[i], line);
    list.numItems = grants.length;
  }

  private drawPrice(
    cost: string,
    forSale: boolean,
    item: UiOf<'Bag/Method.lst_method_item'>,
    open: (info?: PointerInfo) => void,
  ): void {
    const label = item.getChild('com_cost');
    const unlock = item.getChild('btn_open');
    label.visible = unlock.visible = forSale;
    if (!forSale) return;
    showCost(label, cost);
    for (const button of [label, unlock]) button.offAll(this);
    label.onClick(this, (info: PointerInfo) => {
      info.stop();
      showSource(cost);
    });
    unlock.onClick(this, open);
    unlock.showRedPoint(canPay(cost));
  }

  private drawSite(site: number, item: UiOf<'Bag/Method.lst_method_item.lst_hero_item'>): void {
    const record = TacticalData.inst.MapTactical[tacticOf(site)];
    const locked = !record?.siteInfos[site];
    const row = methodRow(site);
    const unit = unitOf(Number(row?.type), uidAt(record, site));
    item.setPage('is_show', locked ? 2 : unit ? 0 : 1);
    if (locked) showPrice(item.getChild('com_cost1'), String(row?.cost));
    else if (unit) showUnit(item.getChild('com_slot'), Number(row?.type), unit);
    else ComSlot.clear(item.getChild('com_slot'));
  }

  private openTactic(row: MethodRow, index: number): void {
    if (!isOpen(row)) return;
    if (TacticalData.inst.getTIsAct(row.id)) {
      openPanel(
        PanelManageIdx.TACTICAL_DETAIL,
        { tempInfo: row, idx: index, type: this.type },
        Callback.of(null, guideDone),
      );
      return;
    }
    const cost = row.cost;
    if (cost === NOT_FOR_SALE) return;
    if (!canPay(cost)) {
      showSource(cost);
      return;
    }
    const item = itemName(cost.split(':')[1]);
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      PanelId: PanelManageIdx.BAG_DLG,
      content: TemplateReader.getLanguageById2(UNLOCK_TEXT, costCount(cost), item),
      okHandler: Callback.of(null, () => {
        if (canPay(cost)) TacticalLogic.sendTacticalUnlockTacticalReq(row.id);
        else showSource(cost);
      }),
    });
  }
}
