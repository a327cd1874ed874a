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
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Page } from '../../ui/framework/Page';
import { Proto } from '../../proto/Proto';
import { showSource } from '../../ui/widgets/costLine';
import { TacticalData } from './TacticalData';
import { TacticalLogic } from './TacticalLogic';
import { drawTactic, isForSale, pageOf, type TacticItem, TacticPage } from './tacticItem';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { HEROES, type MethodRow, TROOPS } from './tacticRows';
import { getRedPByType } from './tacticDots';

const { API } = Proto;
const TABS = [
  { type: HEROES, title: Text.HERO_UNITS, tip: 212071 },
  { type: TROOPS, title: Text.TROOP_UNITS, tip: 212072 },
] as const;
const UNLOCK_TEXT = 920019;

/**
 * The page of tactics. A tactic is a formation with five sites, each for one hero or troop type. It strengthens the
 * whole army with the attributes of its sites and with a skill.
 *
 * `update` lists the tactics for heroes or for troops. A tap on an unlocked tactic opens its window; a tap on a locked
 * one offers to unlock it (`openTactic`).
 */
export class Tactical extends Page<'Bag/Method'> {
  /** Type of the listed tactics: those for heroes or those for troops. */
  private type: number = HEROES;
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
    list.setRenderer(this, this.drawRow);
  }

  /** Shows the tactics for heroes, or the tab `smallTab` if the player can already open it. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    // If the requested tab is still closed, the first one stays open.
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

  /** Lists the tactics for heroes (tab 0) or for troops (tab 1). Those for troops need a higher level of the player. */
  private showType(tab: number): void {
    const troopTactics = FunctionManageIdx.ARMY_TACTICAL;
    const isClosed = tab > 0 && !FunctionManage.inst.IsOpen(troopTactics);
    if (isClosed) {
      this.view.getChild('lst_type').selectedIndex = 0;
      prompt(Text.OPENS_AT_LEVEL, FunctionManage.inst.getOpenLV(troopTactics));
      return;
    }
    this.type = TABS[tab].type;
    this.view.getChild('text_tips').text = TemplateReader.getLanguageById(TABS[tab].tip);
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

  private drawType(tab: number, item: UiOf<'Bag/Method.lst_type_item'>): void {
    item.getChild('title').text = TemplateReader.getLanguageById(TABS[tab].title);
    item.setPage('c_reddot', getRedPByType(TABS[tab].type));
  }

  private drawRow(index: number, item: TacticItem): void {
    const tactic = this.rows[index];
    drawTactic(tactic, item, () => this.openTactic(tactic, index));
  }

  /** Called when the player taps a tactic: opens the window of an unlocked one, or offers to unlock it. */
  private openTactic(tactic: MethodRow, index: number): void {
    if (pageOf(tactic) === TacticPage.UNLOCKED) {
      const record = { tempInfo: tactic, idx: index, type: this.type };
      openPanel(PanelManageIdx.TACTICAL_DETAIL, record, Callback.of(null, guideDone));
    } else if (isForSale(tactic)) {
      this.offerTactic(tactic);
    }
  }

  /** Asks whether to unlock a tactic, or shows where to get the item if the player has too few. */
  private offerTactic({ id, cost }: MethodRow): void {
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
        // The player may have spent the item meanwhile.
        if (canPay(cost)) TacticalLogic.sendTacticalUnlockTacticalReq(id);
        else showSource(cost);
      }),
    });
  }
}
