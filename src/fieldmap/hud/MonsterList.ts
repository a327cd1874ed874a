/*
 * Fills one list from two sources: first the treasures that `PalaceData` counts, then the player's
 * summoned monsters, newest first. `update` collects the monsters and sets the row count; the
 * renderer later turns each row index back into a treasure or a monster, so both must keep this
 * order. The countdowns are computed while a row is drawn and stand still until the next drawing.
 */
import { numberSetting } from '../../core/numberSetting';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { type BaseTreasureClass, KINGS_TREASURE, TreasureStage } from '../../court/BaseTreasureClass';
import { PalaceData } from '../../court/PalaceData';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { CharData } from '../../player/CharData';
import { InstanceGWLRLogic, type Monster } from '../../pve/monsterHunt/InstanceGWLRLogic';
import { MASTER, SUMMONED } from '../../pve/monsterHunt/hunterRules';
import { ResouMapData } from '../ResouMapData';
import { timeText } from './functions';
import { jumpToCell } from './jumpToCell';
import { RowStyle } from './RowStyle';

const TREASURE_OPENS_IN_TEXT = 802083;
const ENDS_IN_TEXT = 802084;
const KINGS_TREASURE_TEXT = 918010;
const BOSS_TREASURE_TEXT = 918009;
/**
 * Page of `c_quality`; a monster would need a potential of 7 to get the same page.
 */
const BEST_QUALITY = 6;

export type MonsterRow = UiComponent<'MainInterface/rmap_monster'>;

/** List of the treasures on the treasure map, and of the monsters that the player has summoned in the monster hunt. */
export class MonsterList {
  private MonsterInfoArr: Monster[] = [];

  constructor(readonly list: UiList<MonsterRow>) {
    list.setRenderer(this, this.ShowMonsterInfo);
  }

  update(): void {
    const { monsterHunter } = InstanceGWLRLogic.inst;
    // A slot without an entry adds nothing. Monsters summoned at the same time stay in the order
    // of these slots.
    this.MonsterInfoArr = [0, 1, 2, MASTER]
      .flatMap((slot) => monsterHunter[slot] ?? [])
      .filter(({ status }) => status === SUMMONED)
      .sort((a, b) => b.summonMonsterTime - a.summonMonsterTime);
    this.list.numItems = PalaceData.inst.TreasureOpenNum() + this.MonsterInfoArr.length;
    // Must follow the new row count, on which the fitting height depends.
    this.list.resizeToFit();
  }

  /** Draws a row. The treasures come first, then the monsters. */
  private ShowMonsterInfo(index: number, row: MonsterRow): void {
    const treasureCount = PalaceData.inst.TreasureOpenNum();
    row.setPage('c_ani', false);
    row.getChild('gp_red').visible = true;
    // The list can use a row object again for another entry. Without this, a tap would also run
    // the jump of the earlier entry.
    row.offAll(this);
    if (index < treasureCount) {
      const treasure = PalaceData.inst.getTreasureByIdx(index, CharData.time);
      if (treasure) this.showTreasure(treasure, row);
      return;
    }
    // With 2 treasures, row 3 shows monster 1, the second newest. The treasure count is read anew
    // for each row, so the index may have no monster; the row then gets no content and no tap.
    const monster = this.MonsterInfoArr[index - treasureCount];
    if (monster) this.showMonster(monster, row);
  }

  /** Draws a treasure: how many of its chests are left, and when they can be opened. A tap leads to a chest. */
  private showTreasure({ Type: type, NoticeTime, EndTime }: BaseTreasureClass, row: MonsterRow): void {
    const { time: now } = CharData;
    // A type without an entry on the map counts as 0 chests, which also hides `gp_red`.
    const chestsLeft = ResouMapData.SpecialMapResPos.get(type)?.size ?? 0;
    const ofAnyServer = true;
    const isAnnounced = PalaceData.inst.TreasureState(type, now, ofAnyServer) === TreasureStage.ANNOUNCED;
    row.setPage('c_quality', BEST_QUALITY);
    row.setPage('c_style', RowStyle.TREASURE);
    row.getChild('text_num').text = String(chestsLeft);
    row.getChild('gp_red').visible = chestsLeft > 0;
    // Counts down to `NoticeTime` while the treasure is only announced, and to `EndTime` in every
    // other stage.
    row.getChild('text_limited').text = isAnnounced
      ? TemplateReader.getLanguageById2(TREASURE_OPENS_IN_TEXT, timeText(NoticeTime - now))
      : TemplateReader.getLanguageById2(ENDS_IN_TEXT, timeText(EndTime - now));
    row.getChild('title').text = TemplateReader.getLanguageById(
      type === KINGS_TREASURE ? KINGS_TREASURE_TEXT : BOSS_TREASURE_TEXT,
    );
    row.onClick(this, () => ResouMapData.JumpSpecialRes(String(type)));
  }

  /** Draws a summoned monster with the time until it leaves the map. A tap shows it there. */
  private showMonster(monster: Monster, row: MonsterRow): void {
    // Only the time of summoning is stored. Summoned at 5000 with a setting of 600, the monster
    // leaves at 5600; at 5450 the row shows 150 seconds.
    const leavesAt = monster.summonMonsterTime + numberSetting(Setting.HUNT_LASTS);
    row.setPage('c_quality', monster.monsterPotential - 1);
    row.setPage('c_style', monster.index === MASTER ? RowStyle.BOSS : RowStyle.MONSTER);
    row.getChild('text_time').text = TemplateReader.getLanguageById2(
      Text.LEAVES_IN,
      timeText(leavesAt - CharData.time),
    );
    row.getChild('title').text = monster.name;
    row.getChild('com_herohead').getChild('lod').url = ResConfig.getHeroHeadUrl(monster.leader);
    row.onClick(this, () => {
      // Read at the tap, not while drawing, so the jump uses the coordinates that the monster has
      // by then. Without any, the tap does nothing.
      const cell = monster.destinationCoordinateInfo;
      if (cell) jumpToCell({ x: cell.X, y: cell.Y });
    });
  }
}
