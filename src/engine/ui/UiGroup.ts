import type { Container } from 'pixi.js';
import type { GroupChild } from './PackageFormat';
import { UiObject } from './UiObject';

/** Shows, hides, positions and scales its members together. The members remain children of the component. */
export class UiGroup extends UiObject {
  readonly members = new Set<UiObject>();
  private layout: GroupChild['layout'];
  private gap = 0;
  private skipHidden = true;
  private centred = false;
  private fillers: string[] = [];

  override updateVisible(): void {
    super.updateVisible();
    for (const member of this.members) member.updateVisible();
  }

  override get alpha(): number {
    return super.alpha;
  }

  override set alpha(value: number) {
    super.alpha = value;
    for (const member of this.members) member.alpha = value;
  }

  override setScale(x: number, y: number): void {
    super.setScale(x, y);
    // Their own scale stays the same, but setting it again calls `scaleMember`.
    for (const member of this.members) member.setScale(member.scaleX, member.scaleY);
  }

  /** Scales the node of a member about the pivot of the group. Called whenever the member has set place and scale. */
  scaleMember(node: Container): void {
    const { scaleX, scaleY } = this;
    if (scaleX === 1 && scaleY === 1) return;
    const pivotX = this.x + this.pivotX * this.width;
    const pivotY = this.y + this.pivotY * this.height;
    node.position.set(pivotX + (node.x - pivotX) * scaleX, pivotY + (node.y - pivotY) * scaleY);
    node.scale.set(node.scale.x * scaleX, node.scale.y * scaleY);
  }

  override setXY(x: number, y: number): void {
    const dx = x - this.x;
    const dy = y - this.y;
    super.setXY(x, y);
    if (dx || dy) for (const member of this.members) member.setXY(member.x + dx, member.y + dy);
  }

  /**
   * Moves only the group. The members follow the parent's growth by themselves, so moving them here would move them
   * twice.
   */
  override followGrowth(x: number, y: number): void {
    super.setXY(x, y);
  }

  override setup(data: GroupChild): void {
    super.setup(data);
    this.layout = data.layout;
    this.gap = data.gap ?? 0;
    this.skipHidden = data.skipHidden ?? true;
    this.centred = data.centred ?? false;
    this.fillers = data.fillers ?? [];
  }

  /** Places the members beside or below each other, if the group has a layout. */
  arrange(): void {
    if (!this.layout) return;
    const placedMembers = [...this.members].filter((member) => !this.skipHidden || member.node.visible);
    // There is a gap after each member except the last one.
    const neededLength = placedMembers.reduce((sum, member) => sum + this.lengthOf(member) + this.gap, -this.gap);
    const freeLength = (this.isHorizontal ? this.width : this.height) - neededLength;
    const fillers = placedMembers.filter(({ name }) => this.fillers.includes(name));
    const mustStretch = fillers.length > 0 && Math.abs(freeLength) >= 1;
    if (mustStretch) this.stretchFillers(freeLength, fillers);
    const spaceBefore = this.centred && !mustStretch ? freeLength / 2 : 0;
    this.placeInLine(placedMembers, spaceBefore);
  }

  /** Places the members one after the other, the first one `spaceBefore` units behind the beginning of the group. */
  private placeInLine(members: UiObject[], spaceBefore: number): void {
    const { isHorizontal } = this;
    let memberStart = (isHorizontal ? this.x : this.y) + spaceBefore;
    for (const member of members) {
      if (isHorizontal) member.setXY(memberStart, member.y);
      else member.setXY(member.x, memberStart);
      memberStart += this.lengthOf(member) + this.gap;
    }
  }

  private get isHorizontal(): boolean {
    return this.layout === 'horizontal';
  }

  private lengthOf(member: UiObject): number {
    return this.isHorizontal ? member.width * member.scaleX : member.height * member.scaleY;
  }

  /** Distributes the free space of the group equally to the members that can grow. */
  private stretchFillers(free: number, fillers: UiObject[]): void {
    const { layout } = this;
    // Remove the layout meanwhile. Otherwise each new size would call `arrange`, which would stretch the fillers a
    // second time.
    this.layout = undefined;
    for (const filler of fillers) {
      if (layout === 'horizontal') filler.width += free / fillers.length;
      else filler.height += free / fillers.length;
    }
    this.layout = layout;
  }
}
