import { explain } from '../core/explain';
import { GameEventManager } from '../core/GameEventManager';
import type { UiComponent } from '../engine/ui/UiComponent';
import { UiTreeNode } from '../engine/ui/UiTreeNode';
import { Proto } from '../proto/Proto';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { AuctionData, type AuctionRow } from './AuctionData';
import { AuctionDefault } from './AuctionDefault';
import { AuctionLogic } from './AuctionLogic';
import { AuctionMain } from './AuctionMain';
import type { AuctionParam } from './auctionRecords';

const HELP_TEXT = 9900139;
const KIND = 'ui://Auction/tab_kind';
const groupOf = ({ id }: Pick<AuctionRow, 'id'>) => Math.floor(id / 100);

/**
 * The auction house. At the left is a tree with groups of goods and the kinds in each group. At the right are the
 * listings (auctioned items) of the selected kind, or the overview of the selected group.
 */
export class Auction extends QF_Dialog<'Auction/Auction'> {
  private readonly listings = new AuctionMain();
  private readonly overview = new AuctionDefault();
  private page: AuctionMain | AuctionDefault | null = null;
  private row: AuctionRow | null = null;
  /** Last `auctionType` that was not 0: the group that is auctioned now or was auctioned last. */
  private lastType = 0;

  constructor() {
    super('Auction/Auction');
    const tree = this.view.getChild('lst_tab');
    tree.treeNodeRender = this.drawNode;
    tree.on('clicknode', this, this.choose);
    for (const page of [this.listings, this.overview]) {
      page.visible = false;
      this.view.addChild(page);
    }
    this.resize();
  }

  /**
   * Without `IsRecv`, only requests the state of the auction. When the reply has arrived, the window is opened again
   * with `IsRecv`.
   */
  override onDisplay(record: AuctionParam | null = null): boolean {
    if (!record?.IsRecv) {
      AuctionLogic.sendSuccessAuctionItem();
      AuctionLogic.sendRemoveAmbush(true);
      return false;
    }
    super.onDisplay(record);
    GameEventManager.onMsg(Proto.API.ProtoAuction_AuctionGetAuctionInfoReq, this, this.UpData);
    this.row = null;
    this.UpData();
    AuctionLogic.sendEnterAuction();
    return true;
  }

  override onHide(): void {
    super.onHide();
    AuctionLogic.sendExistAuction();
    this.page?.onHide();
  }

  override socketReconnect(): void {
    AuctionLogic.sendSuccessAuctionItem();
    AuctionLogic.sendRemoveAmbush();
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  override resize(): void {
    super.resize();
    const place = this.view?.getChild('load_main');
    if (!place || !this.overview) return;
    for (const page of [this.listings, this.overview]) {
      page.setXY(place.x, place.y);
      page.view.setSize(place.width, place.height);
    }
  }

  /**
   * Rebuilds the tree and keeps the selected group. If the selected group was auctioned last, the group that is
   * auctioned now is selected instead.
   */
  private UpData(): void {
    const { TreeNode, auctionType } = AuctionData.inst;
    const tree = this.view.getChild('lst_tab');
    const { row } = this;
    tree.rootNode.removeChildren();
    for (const [group, kinds] of TreeNode) {
      const runs = group.id === auctionType;
      const node = tree.rootNode.addChild(new UiTreeNode(runs));
      node.data = group;
      if (runs) for (const kind of kinds) node.addChild(new UiTreeNode(false, KIND)).data = kind;
    }
    const { children } = tree.rootNode;
    const running = children.find(({ data }) => Number(data.id) === auctionType);
    const own = row && children.find(({ data }) => groupOf(data) === groupOf(row));
    const wasThere = !!row && groupOf(row) === groupOf({ id: this.lastType });
    const shown = wasThere ? (running ?? own) : (own ?? running);
    this.lastType = auctionType || this.lastType;
    const same = shown?.children.find(({ data }) => data === row);
    const node = same ?? shown ?? children[0];
    if (node) tree.selectNode(node);
  }

  private choose(node: UiTreeNode): void {
    const tree = this.view.getChild('lst_tab');
    if (node.parent === tree.rootNode) {
      for (const other of tree.rootNode.children) other.expanded = other === node && other.children.length > 0;
      tree.refresh();
      if (node.children.length) {
        tree.selectNode(node.children[0]);
        return;
      }
    }
    this.show(node.data as AuctionRow);
  }

  private show(row: AuctionRow): void {
    this.page?.onHide();
    if (row !== this.row) this.listings.done = AuctionData.inst.done;
    this.row = row;
    this.page = row.id % 100 ? this.listings : this.overview;
    for (const page of [this.listings, this.overview]) page.visible = page === this.page;
    this.page.AuctionTm = row;
    this.page.onDisplay();
    this.view.getChild('lst_tab').refresh();
  }

  private drawNode = (node: UiTreeNode, cell: UiComponent): void => {
    const title = cell.findChild('title');
    if (title) title.text = node.data.title;
    if (node.level === 0) cell.setPage('c_selected', this.row && groupOf(node.data) === groupOf(this.row) ? 1 : 0);
  };
}
