import type { Container, RenderGroup } from 'pixi.js';

/** Value of the renderer's `globalDisplayStatus` for a node that is visible, with all its ancestors. */
const FULLY_VISIBLE = 0b111;
const VISIBILITY_CHANGED = 0b100;

const affectsFrame = (node: Container): boolean =>
  node.globalDisplayStatus === FULLY_VISIBLE || (node._updateFlags & VISIBILITY_CHANGED) > 0;

/** Whether the next frame would differ from the last one drawn. Changes of invisible nodes do not count. */
export function hasChanged(group: RenderGroup): boolean {
  if (group.structureDidChange) return true;
  for (const depth in group.childrenToUpdate) if (hasVisible(group.childrenToUpdate[depth], group)) return true;
  if (hasVisible(group.childrenRenderablesToUpdate, group)) return true;
  return group.renderGroupChildren.some((child) => child.isRenderable && hasChanged(child));
}

/** Whether a visible node of the group is among the changed nodes, which are the first `index` entries of `list`. */
function hasVisible({ list, index }: { list: Container[]; index: number }, group: RenderGroup): boolean {
  for (let i = 0; i < index; i++) if (list[i].parentRenderGroup === group && affectsFrame(list[i])) return true;
  return false;
}

/**
 * Redraws the containers that are cached as textures if their content has changed. `lost`: the graphics memory was
 * lost, so all of them must be redrawn.
 */
export function refreshPictures(group: RenderGroup, lost = false): void {
  for (const child of group.renderGroupChildren) {
    refreshPictures(child, lost);
    if (child.isCachedAsTexture && (lost || hasChanged(child))) child.updateCacheTexture();
  }
}
