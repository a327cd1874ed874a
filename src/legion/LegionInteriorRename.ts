import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import { LegionNameWindow } from './LegionNameWindow';

const TITLE_TEXT = 601148;

/** Window for another name and tag of the legion. */
export class LegionInteriorRename extends LegionNameWindow {
  private currentNames = ['', ''];

  constructor() {
    super(TITLE_TEXT);
    this.view.getChild('btn_change').visible = false;
    this.nameInput.on('change', this, this.update);
    this.tagInput.on('change', this, this.update);
  }

  /** Shows the legion's current name and tag in the inputs. */
  override onDisplay(): boolean {
    super.onDisplay();
    const { legionName, legionFlagName } = LegionData.inst;
    this.currentNames = [ComFunConfig.getLegionName(legionName), legionFlagName];
    [this.nameInput.text, this.tagInput.text] = this.currentNames;
    this.update();
    // The window closes only after success. A name that is already taken stays in the input to be changed.
    GameEventManager.on(GameEventType.LEGION_INTERIOR_RENAME_UPDATE, this, this.closeInterface);
    return true;
  }

  private update(): void {
    const [currentName, currentTag] = this.currentNames;
    const hasNewName = this.nameInput.text !== currentName;
    const hasNewTag = this.tagInput.text.toUpperCase() !== currentTag.toUpperCase();
    this.view.getChild('btn_ok').enabled = hasNewName || hasNewTag;
  }

  protected override send(name: string, tag: string): void {
    LegionLogic.sendInteriorRename(name, tag);
  }
}
