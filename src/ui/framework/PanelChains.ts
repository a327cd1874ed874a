import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SuccessivelyShowPanelType } from '../../core/SuccessivelyShowPanelType';
import { Callback } from '../../engine/Callback';
import type { PanelManage } from './PanelManage';

/** A chain of panels that open one after another. */
interface SuccessivelyShowPanelClass {
  type: SuccessivelyShowPanelType;
  /** Ids of the panels that have not opened yet, in their order. */
  prepareIdArr: number[];
  prepareIdMap: Map<number, { data: ComPublicData | null; handler: Callback | null }>;
  /**
   * When one of these panels closes, the next panel of the chain opens. This is the caller's own array and not a copy,
   * so that ids which the caller adds later count too.
   */
  triggerIdArr: number[];
}

/** Chains of panels that open one after another, such as the pop-ups after a login. */
export class PanelChains {
  readonly byType = new Map<SuccessivelyShowPanelType, SuccessivelyShowPanelClass>();

  constructor(private readonly manager: PanelManage) {}

  /**
   * Adds a panel to the end of a chain. The caller opens the first panel himself. Each other one opens when the player
   * closes any panel of the list `triggers`. A new list replaces the one that the chain has.
   */
  add(
    type: SuccessivelyShowPanelType,
    id: number,
    data: ComPublicData | null,
    handler: Callback | null,
    triggers: number[] | null,
  ): void {
    const chain = this.byType.get(type) ?? { type, prepareIdArr: [], prepareIdMap: new Map(), triggerIdArr: [] };
    this.byType.set(type, chain);
    // A panel opens only once, even if it is added again.
    const otherPanels = chain.prepareIdArr.filter((other) => other !== id);
    chain.prepareIdArr = [...otherPanels, id];
    chain.prepareIdMap.set(id, { data, handler });
    if (triggers) chain.triggerIdArr = triggers;
  }

  /** Called when a panel begins to close. Opens the next panel of the chain to which the closing panel belongs. */
  openNextAfter(closingId: number): void {
    // Other panels must not cover the animation of a city reset. The first panel of the reset has opened, so
    // it leaves its chain.
    if (GameDataConfig.IS_RESET_SERVETMISSION) {
      for (const { prepareIdArr } of this.byType.values())
        if (prepareIdArr[0] === PanelManageIdx.EPICTASKS_WRTINGOFF) prepareIdArr.shift();
      return;
    }
    const chain = [...this.byType.values()].find(({ triggerIdArr }) => triggerIdArr.includes(closingId));
    if (!chain) return;

    // `prepareIdArr` lists the panels of the chain that have not opened yet.
    let nextId = chain.prepareIdArr.shift();
    // The caller has opened the first panel of the chain himself, but this panel is also in the list.
    if (nextId === closingId) nextId = chain.prepareIdArr.shift();
    const isLastPanel = !chain.prepareIdArr.length;
    if (isLastPanel) this.byType.delete(chain.type);
    if (nextId === undefined) {
      endChain(chain);
      return;
    }
    const { data = null, handler = null } = chain.prepareIdMap.get(nextId) ?? {};
    const endWhenClosed = isLastPanel ? Callback.of(null, () => endChain(chain)) : null;
    this.manager.showUnasked(nextId, data, handler, endWhenClosed);
  }
}

/** Called when the last panel of a chain has closed. */
function endChain({ type }: SuccessivelyShowPanelClass): void {
  const isAfterLogin = type === SuccessivelyShowPanelType.LOGIN_ACTIVITY;
  if (isAfterLogin) ManageBasis.PopPanelLogic.stopPopPanel();
}
