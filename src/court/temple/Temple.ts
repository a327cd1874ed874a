/*
 * Shows one button for each temple part and leads from there to the info panel. Opening the page
 * and `belongingsChanged` both redraw the buttons, so levels and red dots follow the player's
 * state. A tap, or a part number passed on opening, ends in `ShowTempleInfo`, which checks that
 * the part is open before it replaces this page with the panel.
 */
import { Text } from '../../core/texts';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { guideDone } from '../../core/guide';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { CharData } from '../../player/CharData';
import { PlayerLogic } from '../../player/PlayerLogic';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { TempleArtifactLogic } from '../TempleArtifactLogic';

/**
 * The position here is the index used throughout: 1 means `Btn_Info1`, `TEMPLE_GODBEAST` and
 * `godBeastRedPoint`. Keep the three lists in the same order.
 */
const BUTTONS = ['Btn_Info0', 'Btn_Info1', 'Btn_Info2'] as const;

/**
 * The values are page numbers of the controller `cFun`, so their order matters.
 */
enum ButtonLook {
  OPEN,
  CLOSED,
  HAS_RED_DOT,
}

/** Start page of the temple: artifacts, god beasts and the war drum. */
export class Temple extends QF_Dialog<'Temple/Temple'> {
  static readonly TEMPLE_FUNCTION_MANAGE = [
    FunctionManageIdx.TEMPLE_ARTIFACT,
    FunctionManageIdx.TEMPLE_GODBEAST,
    FunctionManageIdx.TEMPLE_DRUM,
  ];

  constructor() {
    super('Temple/Temple');
    BUTTONS.forEach((name, index) => this.view.getChild(name).onClick(this, () => this.ShowTempleInfo(index)));
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.init(record);
    // False if a part was requested, because `init` has then already tried to open it.
    return !record?.tab;
  }

  /** Draws this page, and opens one of its parts at once if `record.tab` has its number, from 1. */
  private init(record: ComPublicData | null): void {
    PlayerLogic.sendZhanguPower();
    this.drawButtons();
    // A `tab` of 2 opens index 1, the god beasts; 0 or no `tab` stays on this page.
    if (record?.tab) this.ShowTempleInfo(record.tab - 1);
  }

  protected override belongingsChanged(): void {
    this.drawButtons();
  }

  /** Draws the buttons of the three parts: from which level a part opens, and whether something can be upgraded there. */
  private drawButtons(): void {
    // Functions, so that a part's check runs only once the part is known to be open.
    const hasRedDot = [
      () => TempleArtifactLogic.getAllRedePoint() || TempleArtifactLogic.redForCanUp(),
      () => CharData.godBeastRedPoint(),
      () => CharData.drumRedPoint(),
    ];
    BUTTONS.forEach((name, index) => {
      const id = Temple.TEMPLE_FUNCTION_MANAGE[index];
      const button = this.view.getChild(name);
      button.title = TemplateReader.getLanguageById2(Text.OPENS_FROM_LEVEL, FunctionManage.inst.getOpenLV(id));
      if (!FunctionManage.inst.IsOpen(id)) button.setPage('cFun', ButtonLook.CLOSED);
      else button.setPage('cFun', hasRedDot[index]() ? ButtonLook.HAS_RED_DOT : ButtonLook.OPEN);
    });
  }

  /**
   * Returns false and leaves this page open if the part is still closed.
   */
  ShowTempleInfo(idx: number): boolean {
    if (!FunctionManage.inst.IsOpenAndPrompt(Temple.TEMPLE_FUNCTION_MANAGE[idx])) return false;
    openPanel(PanelManageIdx.TEMPLE_INFO, { idx, callbackHandle: Callback.of(null, guideDone) });
    this.closeInterface();
    return true;
  }
}
