import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { CharData } from '../player/CharData';
import { VipData } from '../shop/vip/VipData';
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
const HIGHEST_NUMBER = 999;
const LETTERS = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'];

/** Window for founding a legion. */
export class LegionCreate extends LegionNameWindow {
  private freeNames: string[] = [];
  private freeTags: string[] = [];

  constructor() {
    super(TITLE_TEXT);
    this.view.getChild('btn_change').onClick(this, this.pickNames);
  }

  /**
   * Lets the player enter a name and a tag for his legion. A player who may not enter text gets random ones and a
   * button for others.
   */
  override onDisplay(): boolean {
    if (!VipData.isCreateLeginon()) {
      this.offerVip();
      return false;
    }
    super.onDisplay();
    const mayEnterText = !CharData.isDisableTextFun();
    this.nameInput.text = this.tagInput.text = '';
    this.nameInput.touchable = this.tagInput.touchable = mayEnterText;
    this.view.getChild('btn_change').visible = !mayEnterText;
    if (!mayEnterText) {
      this.findFreeNames();
      this.pickNames();
    }
    // Opens the player's legion when he has founded it, or when another legion has accepted him in the meantime.
    GameEventManager.on(GameEventType.LEGION_GET_INFO, this, openOwnLegion);
    return true;
  }

  /** Says which VIP level a player needs to found a legion, and offers to open the shop for it. */
  private offerVip(): void {
    const neededLevel = TemplateReader.getTemplateArray(TemplateReader.VIP).find(
      ({ createFactionValid }) => createFactionValid === 1,
    );
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      title: TemplateReader.getLanguageById(Text.VIP),
      content: TemplateReader.getLanguageById2(NEEDS_VIP_TEXT, neededLevel?.id),
      rightBtn: TemplateReader.getLanguageById(Text.VIP),
      okHandler: Callback.of(null, () => void openPanel(PanelManageIdx.RECHARGE_DLG)),
    });
  }

  /** Prepares unused names ("Legion7") and tags ("ABC") for players who may not enter text. */
  private findFreeNames(): void {
    const legions = Object.values(LegionData.AllLegionSimpleInfo);
    const takenNames = new Set(legions.map(({ strName }) => strName));
    const takenTags = new Set(legions.map(({ strIconName }) => strIconName));
    this.freeNames = [];
    for (let number = 1; number <= HIGHEST_NUMBER && this.freeNames.length < NAMES_OFFERED; number++) {
      const name = TemplateReader.getLanguageById2(NUMBERED_TEXT, number);
      if (!takenNames.has(name)) this.freeNames.push(name);
    }
    this.freeTags = LETTERS.flatMap((second) => LETTERS.map((third) => `A${second}${third}`))
      .filter((tag) => !takenTags.has(tag))
      .slice(0, NAMES_OFFERED);
  }

  private pickNames(): void {
    [this.nameInput.text] = ComFunConfig.randArrayValue(this.freeNames);
    [this.tagInput.text] = ComFunConfig.randArrayValue(this.freeTags);
  }

  protected override send(name: string, tag: string): void {
    LegionLogic.sendCreate(name, tag, randomFlag());
  }
}
