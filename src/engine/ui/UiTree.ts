import type { ListChild } from './PackageFormat';
import { UiList } from './UiList';
import type { UiObject } from './UiObject';
import { UiTreeNode } from './UiTreeNode';

/** A list of entries that can be folded. Event: 'clicknode' (node). */
export class UiTree extends UiList {
  readonly rootNode = new UiTreeNode(true);
  /** Draws the row of an entry. */
  treeNodeRender: ((node: UiTreeNode, row: any) => void) | null = null;
  indent = 0;

  private shownNodes: UiTreeNode[] = [];
  private clickFolds = true;

  /** Redraws the list after entries were added, removed or folded. */
  refresh(): void {
    const selectedNode = this.selectedNode;
    this.shownNodes = [];
    this.collect(this.rootNode);
    // Select the same entry again, because its index may have changed.
    this.clearSelection();
    this.numItems = this.shownNodes.length;
    if (selectedNode) this.selectedIndex = this.shownNodes.indexOf(selectedNode);
  }

  get selectedNode(): UiTreeNode | null {
    return this.shownNodes[this.selectedIndex] ?? null;
  }

  expand(node: UiTreeNode, expanded = true): void {
    if (node.expanded === expanded) return;
    node.expanded = expanded;
    this.refresh();
  }

  /** Selects an entry as if the player had clicked it. A folder is folded or unfolded. */
  selectNode(node: UiTreeNode): void {
    for (let at = node.parent; at && at !== this.rootNode; at = at.parent) at.expanded = true;
    if (node.isFolder && this.clickFolds) node.expanded = !node.expanded;
    this.refresh();
    this.selectedIndex = this.shownNodes.indexOf(node);
    this.event('clicknode', node);
  }

  cellOf(node: UiTreeNode): UiObject | null {
    return this.rowAt(this.shownNodes.indexOf(node));
  }

  override setup(data: ListChild): void {
    super.setup(data);
    this.indent = data.tree?.indent ?? 0;
    this.clickFolds = data.tree?.clickToExpand !== 0;
    this.on('clickitem', this, (row: UiObject) => this.selectNode(this.shownNodes[this.itemIndexOf(row)]));
  }

  protected override itemUrl(index: number): string {
    return this.shownNodes[index]?.url || super.itemUrl(index);
  }

  protected override render(index: number, row: UiObject): void {
    const node = this.shownNodes[index];
    const indent = (row as { findChild?(name: string): UiObject | null }).findChild?.('indent');
    if (indent) indent.width = node.level * this.indent;
    this.treeNodeRender?.(node, row);
  }

  private collect(parent: UiTreeNode): void {
    for (const node of parent.children) {
      node.tree = this;
      this.shownNodes.push(node);
      if (node.isFolder && node.expanded) this.collect(node);
    }
  }
}
