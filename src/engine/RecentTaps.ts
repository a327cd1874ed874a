import type { Container, PointData } from 'pixi.js';
import { buttonBeside, FINGER_WIDTH, hitPath, isBelow, takesClicks } from './hitTest';
import { platform } from './Platform';
import type { Stage } from './Stage';

interface Tap extends PointData, TapEffects {
  /** The node that took the tap. `ignoresPress` compares it with the node that the next tap would hit. */
  hit: TapTarget;
  pressedAt: number;
  /** Whether this tap followed a tap on the same spot that had changed something, within `REPEATED_TAP_MS`. */
  isRepeated: boolean;
}

/** What a tap has caused so far. */
interface TapEffects {
  /**
   * Until this time, in milliseconds, further taps on the same spot are ignored, because they would repeat or undo what
   * the tap has done.
   */
  ignoresUntil: number;
  /** Whether the tapped node has left the stage since, for example with a window that the tap has closed. */
  isGone: boolean;
  /**
   * The node that would take a tap on this spot now, and the time at which this node appeared there. Null until the
   * first frame after the tap.
   */
  targetNow: TapTarget | null;
  targetSince: number;
}

const NO_EFFECTS_YET: TapEffects = { ignoresUntil: 0, isGone: false, targetNow: null, targetSince: 0 };

/** What a tap has hit. Lists reuse their rows, so in a list the position inside the row is compared, not the node. */
interface TapTarget {
  /** The list, or the tapped node outside of lists. Undefined if no node took the tap. */
  node: Container | undefined;
  /** Child indexes from the tapped node up to its row; empty outside of lists. */
  place: string;
}

// All times below are real milliseconds, so they do not depend on the frame rate.
/** A second tap this soon after the first belongs to a double tap: the player did not decide to tap again. */
const DOUBLE_TAP_MS = 200;
/**
 * Used instead of `DOUBLE_TAP_MS` if the second tap may cost gold though the first was free: slower double taps must
 * not cost anything either.
 */
const COSTLY_DOUBLE_TAP_MS = 300;
/** Milliseconds that a player needs to notice what has appeared under the finger. */
const NOTICE_MS = 200;
/** Milliseconds after a tap in which a change under the finger counts as caused by the tap. */
const CAUSED_WITHIN_MS = 500;
/**
 * Milliseconds after a tap that changed something in which taps on the same spot count as its repetition. A player who
 * claims row after row must not open a window when the last row is claimed.
 */
const REPEATED_TAP_MS = 700;

/**
 * Remembers the last tap, to ignore presses that the player cannot have meant (`ignoresPress`): the second press of a
 * double tap, and a press on something that the last tap has brought up under the finger a moment ago.
 *
 * `add` stores each tap before its click is sent. The listeners of the click can call `ignoreDoubleTap`. After each
 * drawn frame, `onFrameDrawn` finds out what would take a tap on the same spot now.
 */
export class RecentTaps {
  private lastTap: Tap | null = null;
  /** The last tap for which `ignoreDoubleTap` was called, because it has changed something. */
  private lastChange: Tap | null = null;

  constructor(private readonly stage: Stage) {}

  /** `taker`: the node that takes the click, if any. */
  add({ x, y, pressedAt }: PointData & { pressedAt: number }, taker: Container | undefined): void {
    const hit = tapTargetOf(taker);
    const isRepeated = this.followsChange(x, y, pressedAt, hit);
    this.lastTap = { x, y, hit, pressedAt, isRepeated, ...NO_EFFECTS_YET };
  }

  /**
   * Called after each drawn frame: watches what the last tap brings up under the finger, such as a button of a window
   * that opens. `ignoresPress` ignores a press on this button until the player can have noticed it.
   */
  onFrameDrawn(): void {
    const tap = this.lastTap;
    if (!tap) return;
    const now = platform.now();
    const wasClockSetBack = now < tap.pressedAt;
    const areEffectsOver = now - tap.pressedAt >= CAUSED_WITHIN_MS;
    if (wasClockSetBack || (areEffectsOver && hasNoticedTarget(tap, now))) {
      // The player has noticed all that the tap can have changed, so the tap no longer matters for further presses.
      this.lastTap = null;
      return;
    }

    const { root } = this.stage;
    const { node: tappedNode } = tap.hit;
    tap.isGone ||= !!tappedNode && !isBelow(tappedNode, root);
    // The first frame after the tap may come late on a busy phone. It counts nevertheless.
    const isFirstFrame = !tap.targetNow;
    if (areEffectsOver && !isFirstFrame) return;
    const targetNow = tapTargetOf(hitPath(root, tap.x, tap.y).find(takesClicks));
    const isOtherTarget = !tap.targetNow || !isSameTarget(targetNow, tap.targetNow);
    if (isOtherTarget) Object.assign(tap, { targetNow, targetSince: now });
  }

  /** Ignores the second tap of a double tap. `costsNext`: the second tap may cost gold though the first was free. */
  ignoreDoubleTap(costsNext: boolean): void {
    const tap = this.lastTap;
    if (!tap) return;
    tap.ignoresUntil = Math.max(tap.ignoresUntil, tap.pressedAt + (costsNext ? COSTLY_DOUBLE_TAP_MS : DOUBLE_TAP_MS));
    this.lastChange = tap;
  }

  /** Whether the last tap soon followed a tap that has changed something, on the same spot and node or list. */
  get isRepeated(): boolean {
    return !!this.lastTap?.isRepeated;
  }

  /** Whether a tap soon follows a tap that has changed something, on the same spot and on the same node or list. */
  private followsChange(x: number, y: number, time: number, { node }: TapTarget): boolean {
    const change = this.lastChange;
    if (!change || change.hit.node !== node || !isSameSpot(change, x, y)) return false;
    return time >= change.pressedAt && time - change.pressedAt < REPEATED_TAP_MS;
  }

  /**
   * Whether to ignore a press. Either it is the second tap of a double tap, or it hits something that the last tap has
   * brought up and that the player cannot have noticed yet.
   */
  ignoresPress(x: number, y: number, time: number): boolean {
    const tap = this.lastTap;
    if (!tap || !isSameSpot(tap, x, y)) return false;
    const wasClockSetBack = time < tap.pressedAt;
    if (wasClockSetBack) return false;
    const isDoubleTap = time <= tap.ignoresUntil;
    return isDoubleTap || (!hasNoticedTarget(tap, time) && this.hasTargetChanged(tap, x, y));
  }

  /** Whether something else than the tapped node would take a tap on the same spot now. */
  private hasTargetChanged(tap: Tap, x: number, y: number): boolean {
    if (tap.isGone) return true;
    // If the tapped node still takes taps at the tap's own position, the finger has only slipped to another node.
    return !this.hitsSameTarget(tap, x, y) && !this.hitsSameTarget(tap, tap.x, tap.y);
  }

  /** Whether a tap at this position would hit the same node, or the same part of a list row, as the given tap. */
  private hitsSameTarget({ hit }: Tap, x: number, y: number): boolean {
    const { root } = this.stage;
    const path = hitPath(root, x, y);
    return isSameTarget(hit, tapTargetOf(buttonBeside(root, x, y, path) ?? path.find(takesClicks)));
  }
}

const isSameSpot = (tap: PointData, x: number, y: number): boolean =>
  Math.hypot(x - tap.x, y - tap.y) <= FINGER_WIDTH / 2;

/** Whether the player has had time to notice what would take a tap on the spot of `tap`. */
const hasNoticedTarget = ({ targetNow, targetSince }: Tap, time: number): boolean =>
  !!targetNow && time - targetSince >= NOTICE_MS;

/** `taker`: the node that takes the tap, if any. */
function tapTargetOf(taker: Container | undefined): TapTarget {
  let place = '';
  for (let at: Container | null | undefined = taker; at; at = at.parent) {
    const list = at.input?.list;
    if (list) return { node: list, place };
    place += `${at.parent?.children.indexOf(at)} `;
  }
  return { node: taker, place: '' };
}

const isSameTarget = (one: TapTarget, other: TapTarget): boolean =>
  one.node === other.node && one.place === other.place;
