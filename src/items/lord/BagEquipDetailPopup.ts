import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import type { UiObject } from '../../engine/ui/UiObject';
import { QF_Window } from '../../ui/framework/QF_Window';
import { EquipData } from '../EquipData';
import { itemRow } from '../itemRow';
import { BagEquipDetailCom } from './BagEquipDetailCom';
import type { ShownPiece } from './lordRecords';

/** Keys of the positions for a detail view. The keys 1 to 8 are the places of the suit. */
export enum Anchor {
  left = 9,
  right = 10,
  alone = 11,
}

/** Page of the controller `c_share` for a piece that cannot be changed here. */
const SHARED_PAGE = 1;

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
    this.showPieces(piece);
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

  /** Shows a worn piece alone, and a piece from the bag next to the one that is worn in its place. */
  private showPieces(piece: ShownPiece): void {
    const { inst } = EquipData;
    const suit = inst.m_curSelectSuitId;
    const place = Number(itemRow(piece.itemID)?.funid);
    const wornPiece = inst.getCurSuitEquip(suit, place);
    const isWornItself = !!piece.pos || wornPiece?.uid === piece.uid;
    const pieceToCompare = isWornItself ? undefined : wornPiece;
    if (!pieceToCompare) {
      this.showAlone(piece);
      return;
    }
    // The level belongs to the place: the piece from the bag would have it too.
    const intensify = inst.getCurSuitIntensify(suit, place);
    this.showForComparison({ ...pieceToCompare, intensify });
    this.show(this.right, { ...piece, intensify }, Anchor.right);
  }

  private showAlone(piece: ShownPiece): void {
    this.show(this.left, piece, piece.pos ?? Anchor.alone);
    this.right.visible = false;
  }

  /** Shows a worn piece on the left, without the buttons to change it. */
  private showForComparison(wornPiece: ShownPiece): void {
    this.show(this.left, wornPiece, Anchor.left);
    this.left.setControlStatus('c_share', SHARED_PAGE);
  }

  private show(view: BagEquipDetailCom, piece: ShownPiece, anchor: number): void {
    view.onDisplay(piece);
    const position = this.anchors.get(anchor);
    if (position) view.setXY(position.x, position.y);
  }
}
