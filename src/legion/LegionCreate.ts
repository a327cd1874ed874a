import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { CharData } from '../player/CharData';
import { VipData } from '../shop/VipData';
import { openOwnLegion } from './Legion';
import { LegionData } from './LegionData';
import { randomFlag } from './flags';
import { LegionLogic } from './LegionLogic';
import { LegionNameWindow } from './LegionNameWindow';
import { MessageBoxKind } from '../core/MessageBoxKind';

const TITLE_TEXT = 601028;
const NEEDS_VIP_TEXT = 601188;
const NUMBERED_TEXT = 110339;
const NAMES_OFFERED = 101;
const LETTERS = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'];

/** Window for founding a legion. */
export class LegionCreate extends LegionNameWindow {
  private names: string[] = [];
  private tags: string[] = [];

  constructor() {
    super(TITLE_TEXT);
    this.view.getChild('btn_change').onClick(this, this.pickNames);
  }

  override onDisplay(): boolean {
    if (!VipData.isCreateLeginon()) {
      this.offerVip();
      return false;
    }
    super.onDisplay();
    const mustChoose = CharData.isDisableTextFun();
    this.nameInput.text = this.tagInput.text = '';
    this.nameInput.touchable = this.tagInput.touchable = !mustChoose;
    this.view.getChild('btn_change').visible = mustChoose;
    if (mustChoose) {
      this.findFreeNames();
      this.pickNames();
    }
    // Opens the player's legion when he has founded it, or when another legion has accepted him in the meantime.
    GameEventManager.on(GameEventType.LEGION_GET_INFO, this, openOwnLegion);
    return true;
  }

  private offerVip(): void {
    const row = TemplateReader.getTemplateArray(TemplateReader.VIP).find(
      ({ createFactionValid }) => createFactionValid === 1,
    );
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      title: TemplateReader.getLanguageById(Text.VIP),
      content: TemplateReader.getLanguageById2(NEEDS_VIP_TEXT, row?.id),
      rightBtn: TemplateReader.getLanguageById(Text.VIP),
      okHandler: Callback.of(null, () => void openPanel(PanelManageIdx.RECHARGE_DLG)),
    });
  }

  /** Prepares unused names and tags for players who may not enter text. */
  private findFreeNames(): void {
    const legions = Object.values(LegionData.AllLegionSimpleInfo);
    const names = new Set(legions.map(({ strName }) => strName));
    const tags = new Set(legions.map((one) => one.strIconName));
    this.names = [];
    for (let n = 1; n < 1000 && this.names.length < NAMES_OFFERED; n++) {
      const name = TemplateReader.getLanguageById2(NUMBERED_TEXT, n);
      if (!names.has(name)) this.names.push(name);
    }
    this.tags = LETTERS.flatMap((b) => LETTERS.map((c) => `A${b}${c}`))
      .filter((tag) => !tags.has(tag))
      .slice(0, NAMES_OFFERED);
  }

  private pickNames(): void {
    [this.nameInput.text] = ComFunConfig.randArrayValue(this.names);
    [this.tagInput.text] = ComFunConfig.randArrayValue(this.tags);
  }

  protected override send(name: string, tag: string): void {
    LegionLogic.sendCreate(name, tag, randomFlag());
  }
}
