/*
 * Shows the field map's boss as a page of the event dialog, with a button that takes the player to
 * him. The constructor sets up the picture, the button and the help once. Each display hands
 * `update` to `onBossChange`, and `update` works out the button's state afresh from
 * `WorldBossData`, so the page stores nothing about the boss itself.
 */
import { explain } from '../../core/explain';
import { ManageBasis } from '../../core/ManageBasis';
import { ResConfig } from '../../core/ResConfig';
import { SceneType } from '../../core/SceneType';
import { showMap } from '../../core/showMap';
import { BOSS_KEY } from '../../fieldmap/rules';
import { EventPage } from '../EventPage';
import type { EventRecord } from '../eventRows';
import { BossState, WorldBossData } from '../WorldBossData';
import { onBossChange } from './bossNews';

const HELP_TEXT = 9900043;

/** Page of the event dialog: the boss on the field map. */
export class EveRmapBoss extends EventPage<'AcEvent/Com_zcboss'> {
  constructor() {
    super('AcEvent/Com_zcboss');
    const { view } = this;
    view.getChild('lod_pic').url = ResConfig.RMAP_BOSS_BG;
    view.getChild('btn_go').onClick(this, this.showBossOnMap);
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(HELP_TEXT, help));
  }

  override onDisplay(record?: EventRecord): boolean {
    super.onDisplay(record);
    onBossChange(this, this.update);
    return true;
  }

  /** The button leads to the boss until he is defeated or has left. */
  protected update(): void {
    const data = WorldBossData.inst;
    const button = this.view.getChild('btn_go');
    const isCurrentBoss = data.worldBossOpenId === WorldBossData.RMAPBoss;
    // `WorldBossData` holds the state of one current boss, so it counts here only if that boss is
    // the field map's. The `<=` relies on the order of `BossState`: a state placed after `FIGHTS`
    // disables the button.
    button.enabled = isCurrentBoss && data.worldBossStatuInfo.state <= BossState.FIGHTS;
    button.showRedPoint(button.enabled && data.isShowRedPoint(WorldBossData.RMAPBoss));
  }

  private showBossOnMap(): void {
    showMap(SceneType.RMAP);
    ManageBasis.classes.TiledResouMap.MapJumpToMarching(BOSS_KEY);
  }
}
