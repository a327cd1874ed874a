import { type Container, Matrix, type PointData } from 'pixi.js';
import type { PointerType } from './Input';
import type { NodeInput } from './NodeInput';

// Finds the nodes of the display list that a finger touches.

/**
 * Width of a fingertip in stage units. A tap less than half of it beside the middle of a small button presses the
 * button.
 */
export const FINGER_WIDTH = 64;
const POINTER_TYPES: PointerType[] = ['down', 'move', 'up', 'upoutside', 'over', 'out', 'click', 'rightdown', 'wheel'];

function listensToPointers(input: NodeInput | undefined): boolean {
  return !!input && POINTER_TYPES.some((type) => input.hasListener(type));
}

/** The node at a point of the stage, followed by its ancestors. Empty if nothing is there. */
export function hitPath(root: Container, x: number, y: number): Container[] {
  const hit = hitTest(root, x * root.scale.x, y * root.scale.y, false);
  return hit ? pathOf(hit, root) : [];
}

/**
 * Finds the topmost node at a position, inside `node` or `node` itself. The position is in units of the node's parent.
 * `hitsPictures`: the node belongs to an ancestor that is hit on its pictures (see `isHitOnPictures`).
 */
function hitTest(node: Container, parentX: number, parentY: number, hitsPictures: boolean): Container | null {
  if (!node.visible || node.input?.touch === 'none') return null;
  const toLocal = matrixInto(node);
  if (!toLocal) return null;
  const x = toLocal.a * parentX + toLocal.c * parentY + toLocal.tx;
  const y = toLocal.b * parentX + toLocal.d * parentY + toLocal.ty;
  const input = node.input;
  if (input?.clip && !input.clip.contains(x, y)) return null;
  const hitsOnlyChildren = input?.touch === 'children';
  const hitsPicturesInside = !hitsOnlyChildren && (hitsPictures || isHitOnPictures(input));
  const children = node.children;
  // Later children are drawn over earlier ones.
  for (let i = children.length - 1; i >= 0; i--) {
    const hit = hitTest(children[i], x, y, hitsPicturesInside);
    if (hit) return hit;
  }
  if (hitsOnlyChildren) return null;
  const isHit = input?.area ? input.area.contains(x, y) : hitsPicturesInside && showsPictureAt(node, x, y);
  return isHit ? node : null;
}

/** A node that listens to pointer events, but has no area that takes presses, is hit on the pictures inside it. */
const isHitOnPictures = (input: NodeInput | undefined): boolean => !input?.area && listensToPointers(input);

const showsPictureAt = (node: Container, x: number, y: number): boolean =>
  'containsPoint' in node && (node as { containsPoint(p: PointData): boolean } & Container).containsPoint({ x, y });

const inverse = new Matrix();

/**
 * The matrix that converts positions from units of the parent into those of a node; null if the node is scaled to
 * nothing. The next call changes the returned matrix.
 */
function matrixInto(node: Container): Matrix | null {
  node.updateLocalTransform();
  const { a, b, c, d } = node.localTransform;
  const isScaledToNothing = !(a * d - b * c);
  return isScaledToNothing ? null : inverse.copyFrom(node.localTransform).invert();
}

/**
 * Finds a small button that the finger has just missed, inside the node that would take the click. Of this node and
 * the buttons in it, the player means the one whose middle is nearest to the finger.
 */
export function buttonBeside(root: Container, x: number, y: number, path: Container[]): Container | null {
  const clickedNode = path.find(takesClicks);
  const clickedMiddle = clickedNode && middleOfArea(clickedNode, root);
  const distanceTo = (middle: PointData) => Math.hypot(middle.x - x, middle.y - y);
  const clickedDistance = clickedMiddle ? distanceTo(clickedMiddle) : Infinity;
  const nearerButtons: { button: Container; middle: PointData }[] = [];
  forEachButton(clickedNode ?? root, (button) => {
    const middle = button === clickedNode ? null : middleOfArea(button, root);
    const isNearer = middle && isUnderFinger(middle, x, y) && distanceTo(middle) < clickedDistance;
    if (isNearer) nearerButtons.push({ button, middle });
  });
  nearerButtons.sort((a, b) => distanceTo(a.middle) - distanceTo(b.middle));
  return nearerButtons.find(({ button, middle }) => !isCovered(button, middle, root))?.button ?? null;
}

/** Whether another node would take a press on the middle of a button. */
function isCovered(button: Container, middle: PointData, root: Container): boolean {
  return !hitPath(root, middle.x, middle.y).includes(button);
}

/** Calls `visit` for `node` and all nodes inside it that take clicks now, each before those that it contains. */
function forEachButton(node: Container, visit: (button: Container) => void): void {
  if (!node.visible || node.input?.touch === 'none') return;
  if (takesClicks(node)) visit(node);
  for (const child of node.children) forEachButton(child, visit);
}

/** Whether a point lies in the square that a fingertip at `x`, `y` covers. */
const isUnderFinger = (point: PointData, x: number, y: number): boolean =>
  Math.max(Math.abs(point.x - x), Math.abs(point.y - y)) < FINGER_WIDTH / 2;

/** Stage position of the middle of a UI object. Null for nodes that take presses only on another area, or on pictures. */
function middleOfArea(node: Container, root: Container): PointData | null {
  const owner = node.input?.area?.owner;
  return owner ? root.toLocal({ x: owner.width / 2, y: owner.height / 2 }, node) : null;
}

export const takesClicks = (node: Container): boolean => !!node.input?.hasListener('click');

export function pathOf(node: Container, root: Container): Container[] {
  const path: Container[] = [];
  for (let at: Container | null = node; at; at = at.parent) {
    path.push(at);
    if (at === root) break;
  }
  return path;
}

export function isBelow(node: Container, root: Container): boolean {
  for (let at: Container | null = node; at; at = at.parent) if (at === root) return true;
  return false;
}

export function isTouchable(node: Container): boolean {
  for (let at: Container | null = node; at; at = at.parent) if (!at.visible || at.input?.touch === 'none') return false;
  return true;
}
