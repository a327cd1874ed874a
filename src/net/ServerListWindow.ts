import { Callback } from '../engine/Callback';
import { blurFilter } from '../engine/Filters';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { ManageBasis } from '../core/ManageBasis';
import { ResourcesManager } from '../ui/framework/ResourcesManager';
import { LoginLogic } from './LoginLogic';
import type { ServerEntry } from './ServerEntry';
import { recentServers, type ServerGroup } from './serverGroups';

/**
 * Both lists show the selected group. `lst_server3` is shorter and visible if the account has played on some servers,
 * which are listed above it.
 */
const GROUP_LISTS = ['lst_server2', 'lst_server3'] as const;
const SERVERS_PER_ROW = 2;

/** The window with all servers: groups at the side, servers of the account on top. */
export class ServerListWindow {
  serverArr: ServerEntry[] = [];
  private groups: readonly ServerGroup[] = [];

  constructor(
    readonly view: UiOf<'NewLogin/ServerList'>,
    background: string,
    private readonly serverChosen: (server: ServerEntry) => void,
    close: () => void,
  ) {
    const tabs = view.getChild('lst_server1');
    tabs.setRenderer(this, this.renderServerGroup);
    tabs.on('clickitem', this, this.selectServerGroup);
    for (const name of [...GROUP_LISTS, 'lst_palyer'] as const) {
      const list = view.getChild(name);
      list.setRenderer(this, (index, item) => this.renderServer(item, (list.data as ServerEntry[])[index]));
    }
    view.getChild('btn_close').onClick(null, close);
    view.getChild('lod_bg').url = background;
    view.getChild('lod_bg').filters = [blurFilter(6)];
    ResourcesManager.inst.AddPackage(['Head'], Callback.of(this, this.playerServerUpData));
  }

  open(groups: readonly ServerGroup[]): void {
    this.view.visible = true;
    this.groups = groups;
    const tabs = this.view.getChild('lst_server1');
    tabs.numItems = groups.length;
    tabs.selectedIndex = groups.length ? 0 : -1;
    this.update(groups);
  }

  /** Shows a new list of servers and keeps the selected group. */
  update(groups: readonly ServerGroup[]): void {
    if (!this.view.visible) return;
    const tabs = this.view.getChild('lst_server1');
    const selectedGroup = this.groups[tabs.selectedIndex]?.name;
    this.groups = groups;
    tabs.numItems = groups.length;
    // New servers come first, so the group's index may have changed.
    const newIndex = groups.findIndex(({ name }) => name === selectedGroup);
    const isGone = newIndex < 0;
    tabs.selectedIndex = isGone && groups.length ? 0 : newIndex;
    this.selectServerGroup();
    this.playerServerUpData();
  }

  private renderServerGroup(index: number, item: UiComponent): void {
    item.getChild('text_down').text = item.getChild('text_up').text = this.groups[index].name;
  }

  /** Lists the servers of the selected group. */
  private selectServerGroup(): void {
    this.serverArr = this.groups[this.view.getChild('lst_server1').selectedIndex]?.list ?? [];
    for (const name of GROUP_LISTS) {
      const list = this.view.getChild(name);
      list.data = this.serverArr;
      list.numItems = this.serverArr.length;
    }
  }

  /** Lists the servers where the account has played, above the selected group. */
  private playerServerUpData(): void {
    if (this.view.isDisposed) return;
    const playedServers = recentServers(this.groups, LoginLogic.PlayerInfo);
    const list = this.view.getChild('lst_palyer');
    list.data = playedServers;
    list.numItems = playedServers.length;
    // The page is the number of rows that these servers need: 0, 1 or 2.
    this.view.setPage('c_state', Math.ceil(playedServers.length / SERVERS_PER_ROW));
  }

  /** Draws a server with its status and, if the account has played there, the account's character. */
  private renderServer(item: UiComponent, server: ServerEntry | undefined): void {
    if (!server) return;
    item.offAll(this);
    item.onClick(this, this.serverChosen, [server]);
    item.getChild('text_name').text = server.name;
    // The first status is 1, the first page 0.
    item.setPage('c_server', server.status - 1);
    item.setPage('c_cross', Number(server.cross) > 0);
    const character = LoginLogic.PlayerInfo.get(String(server.id));
    item.setPage('c_player', !!character);
    if (!character) return;
    const head = item.getChild('com_head');
    head.getChild('text_lv').text = String(character.level ?? '');
    // Rows are reused: remove the portrait of the previous server.
    head.getChild('loader_content').url = head.getChild('lod_frame').url = '';
    ManageBasis.classes.PlayerHeadFrameLogic.updateHead(head, character.imgid ?? '');
  }
}
