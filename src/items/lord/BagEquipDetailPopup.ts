import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import type { UiObject } from '../../engine/ui/UiObject';
import { QF_Window } from '../../ui/framework/QF_Window';
import { EquipData } from '../EquipData';
import { itemRow } from '../itemRow';
import { BagEquipDetailCom, type ShownPiece } from './BagEquipDetailCom';

/** Keys of the positions for a detail view. The keys 1 to 8 are the places of the suit. */
enum Anchor {
  left = 9,
  right = 10,
  alone = 11,
}

/** Details of a piece in the bag page, next to the piece that is worn in its place. */
export class BagEquipDetailPopup extends QF_Window {
  private readonly left = new BagEquipDetailCom(false, false);
  private readonly right = new BagEquipDetailCom(false, false);

  constructor(private readonly anchors: ReadonlyMap<number, UiObject>) {
    super();
    this.addChild(this.right);
    this.addChild(this.left);
  }

  override onDisplay(record?: object | null): boolean {
    const piece = { ...(record as ShownPiece) };
    this.stopListening();
    this.visible = true;
    this.place(piece);
    GameEventManager.on(GameEventType.BAG_UPDATE, this, this.EquipUpdate);
    GameEventManager.on(GameEventType.EQUIPDETAIL_WEAR_OR_REMOVE, this, this.closeInterface);
    return true;
  }

  override onHide(): void {
    this.stopListening();
  }

  /** Only hides the popup, because it belongs to the bag page and not to the panel manager. */
  override closeInterface(): void {
    this.onHide();
    this.visible = false;
    for (const view of [this.left, this.right]) if (view.visible) view.onHide();
  }

  override resize(): void {}

  EquipUpdate(): void {
    for (const view of [this.left, this.right]) if (view.visible) view.EquipUpdate();
  }

  private place(piece: ShownPiece): void {
    const { inst } = EquipData;
    const suit = inst.m_curSelectSuitId;
    const position = Number(itemRow(piece.itemID)?.funid);
    const worn = inst.getCurSuitEquip(suit, position);
    if (piece.pos || !worn || worn.uid === piece.uid) {
      this.show(this.left, piece, piece.pos ?? Anchor.alone);
      this.right.visible = false;
      return;
    }
    const intensify = inst.getCurSuitIntensify(suit, position);
    this.show(this.left, { ...worn, intensify }, Anchor.left);
    this.left.setControlStatus('c_share', 1);
    this.show(this.right, { ...piece, intensify }, Anchor.right);
  }

  private show(view: BagEquipDetailCom, piece: ShownPiece, anchor: number): void {
    view.onDisplay(piece);
    const at = this.anchors.get(anchor);
    if (at) view.setXY(at.x, at.y);
  }
}
