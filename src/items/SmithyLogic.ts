import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { currentGuideStep, guideDone } from '../core/guide';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { Callback } from '../engine/Callback';
import { Proto, type Reply, type Request } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';

const { API } = Proto;

/** How materials are merged. The values are those of the request's `type`. */
export enum Merge {
  /** Makes one piece of the material. */
  ONE = 1,
  /** Makes as many pieces of the material as possible. */
  MANY,
  /** Merges all qualities of the material, each into the next higher one. */
  ALL_QUALITIES,
}
/** Page of the reward window that shows a single piece of equipment. */
const NEW_PIECE = 2;

/** Forges pieces, merges materials and combines gems. */
export class SmithyLogic {
  static sendSmithySynthesisReq(material: number | string, type: Merge): void {
    // The last digit of a material's id is its quality; 0 means all qualities.
    const superiorId = Number(type === Merge.ALL_QUALITIES ? String(material).replace(/\d$/, '0') : material);
    Requests.send(API.ProtoSmithy_SmithySynthesisReq, { type, superiorId }, { once: true });
  }

  static recvSmithySynthesisResp({ material }: Reply<'ProtoSmithy_SmithySynthesisReq'>): void {
    showRewards(material.map(({ itemId, num }) => `${GameDataConfig.COST_TYPE_ITEM}:${itemId}:${num}`));
    GameEventManager.eventMsg(API.ProtoSmithy_SmithySynthesisReq);
  }

  static sendSmithyForgingEquipReq({ items, equipId }: { items: number[]; equipId: number }): void {
    Requests.send(API.ProtoSmithy_SmithyForgingEquipReq, { items, equipId }, { once: true, guide: currentGuideStep() });
  }

  static recvSmithyForgingEquip(reply: Reply<'ProtoSmithy_SmithyForgingEquipReq'>): void {
    SmithyLogic.showPiece(reply, Callback.of(null, guideDone));
  }

  /** A bought piece is shown in the same way as a forged one. */
  static recvSmithyShopBuyEquipReq(reply: Reply<'ProtoSmithy_SmithyShopBuyEquipReq'>): void {
    SmithyLogic.showPiece(reply);
  }

  static sendSmithyShopBuyEquipReq(): void {}

  /** Shows a new piece of equipment. `shown` is called when its window has opened. */
  private static showPiece(
    { equipId, equipUid, prop }: Reply<'ProtoSmithy_SmithyForgingEquipReq'>,
    shown: Callback | null = null,
  ): void {
    openPanel(
      PanelManageIdx.COMMON_OBTAIN_DIALOG,
      { cState: NEW_PIECE, Equipid: equipId, EquipUid: equipUid, randProp: prop },
      shown,
    );
    GameEventManager.eventMsg(API.ProtoSmithy_SmithyForgingEquipReq);
  }

  static sendSmithyStoneCombineReq({
    bool,
    superiorId,
    lowerId,
  }: Pick<Request<'ProtoSmithy_SmithyStoneCombineReq'>, 'bool' | 'superiorId' | 'lowerId'>): void {
    Requests.send(API.ProtoSmithy_SmithyStoneCombineReq, { bool, superiorId, lowerId }, { once: true });
  }

  /** If the window in which gems are combined is open, it shows the new gems when its animation has ended. */
  static recvSmithyStoneCombine({ Id, count }: Reply<'ProtoSmithy_SmithyStoneCombineReq'>): void {
    const gems = `${GameDataConfig.COST_TYPE_ITEM}:${Id}:${count}`;
    if (!GameEventManager.event(GameEventType.SMITHY_STONECOMBINE_SUCCESS, gems)) showRewards(gems);
  }
}
