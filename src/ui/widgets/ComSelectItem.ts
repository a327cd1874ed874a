import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { prompt } from '../../core/prompt';
import type { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { hitsAny, cancelOutsideClick } from '../../engine/ui/onlyCloses';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { ComponentBasis } from '../framework/ComponentBasis';

const SECONDS_BETWEEN_SHARES_SETTING = 801026;
const NO_LEGION_TEXT = 800222;
const WAIT_TO_SHARE_TEXT = 800223;

/** Sends the message to a channel. */
type Target = Callback | (() => void);

/** Channels that share a time limit: those of the world and the field map, and that of the legion. */
type Channels = 'public' | 'legion';

/**
 * Turns a share button into a small list of chat channels. A tap on the button opens or closes the list (`toggle`), and
 * so does a tap on a channel, which also sends the message there. Then the player must wait before he can share again.
 */
export class ComSelectItem extends ComponentBasis {
  /** Seconds between two messages of the player in the same channels. */
  private readonly TimeLimit = numberSetting(SECONDS_BETWEEN_SHARES_SETTING);
  private readonly button: UiOf<'Common/btn_share'>;
  /** Server time of the player's last message. */
  private readonly lastShares: Record<Channels, number> = { public: 0, legion: 0 };

  static setSelectItem(
    button: UiComponent,
    world: Target,
    legion: Target,
    fieldMap: Target | null = null,
  ): ComSelectItem {
    return new ComSelectItem(button, world, legion, fieldMap);
  }

  private constructor(
    button: UiComponent,
    private readonly world: Target,
    private readonly legion: Target,
    private readonly fieldMap: Target | null,
  ) {
    super();
    this.button = button as UiOf<'Common/btn_share'>;
    button.onSwitch(this, this.toggle);
    button.findChild('btn_world')?.onClick(this, () => this.share(this.world, 'public'));
    button.findChild('btn_resource')?.onClick(this, () => this.fieldMap && this.share(this.fieldMap, 'public'));
    button.findChild('btn_faction')?.onClick(this, () => {
      if (this.hasLegion) this.share(this.legion, 'legion');
      else prompt(NO_LEGION_TEXT);
    });
    button.findChild('lod_bg')?.onClick(this, (info: PointerInfo) => info.stop());
  }

  /** 1 while the list is open, otherwise 0. */
  get getShowType(): number {
    return this.button.getController('c_Show')?.selectedIndex ?? 0;
  }

  override onDisplay(record: null = null): boolean {
    const legion = this.button.getChild('btn_faction');
    if (legion) legion.grayed = !this.hasLegion;
    return super.onDisplay(record);
  }

  override onHide(): void {
    super.onHide();
    this.show(false);
  }

  private get hasLegion(): boolean {
    return !!ManageBasis.classes.LegionData.inst.legionID;
  }

  private toggle(): void {
    this.show(!this.getShowType);
  }

  /** Opens or closes the list of channels. While it is open, a tap beside it closes it. */
  private show(open: boolean): void {
    stage.off('down', this, this.closeBeside);
    this.button.setPage('c_type', ManageBasis.CrossServerLogic?.isCrossService());
    this.button.setPage('c_resource', !!this.fieldMap);
    this.button.setPage('c_Show', open);
    if (open) stage.on('down', this, this.closeBeside);
  }

  /** Closes the list after a tap beside it. The tap has no other effect. */
  private closeBeside(info: PointerInfo): void {
    if (hitsAny(info, this.button.node)) return;
    cancelOutsideClick(info);
    this.show(false);
  }

  /** Sends the message, or tells the player how long he must still wait. */
  private share(send: Target, channels: Channels): void {
    const now = ManageBasis.CharData.time;
    const secondsPassed = now - this.lastShares[channels];
    if (secondsPassed <= this.TimeLimit) {
      prompt(WAIT_TO_SHARE_TEXT, Math.ceil(this.TimeLimit - secondsPassed));
      return;
    }
    this.lastShares[channels] = now;
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, this.onRequestFailed);
    if (typeof send === 'function') send();
    else send.run();
  }

  /** The message was not sent, so the player may share again at once. */
  private onRequestFailed(code: number): void {
    if (code === Proto.API.ProtoChat_ChatReq) this.lastShares.public = this.lastShares.legion = 0;
  }
}
