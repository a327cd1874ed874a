import { GameEventManager } from '../../core/GameEventManager';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { WorldBossData } from '../WorldBossData';
import { nameWithLegion, ownName, ownReward, showPlace } from './bossLines';

const OWN_TEXT = 912011;
const PLACES_SETTING = 912027;
const { API } = Proto;

/** All ranks with their rewards, including those that no player holds. */
export class WorldBossRank_Ranking extends Page<'AcEvent/com_tab_ranking'> {
  constructor() {
    super('AcEvent/com_tab_ranking');
    this.view.getChild('lst_paiming').setRenderer(this, this.drawPlace);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.UpData();
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossRankAwardReq, this, this.UpData);
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossAttackReq, this, this.UpData);
    return true;
  }

  private UpData(): void {
    const ownEntry = WorldBossData.inst.MyRankAwardData;
    const block = this.view.getChild('com_myPaiming');
    const line = block.getChild('com_row');
    block.getChild('text_t1').text = TemplateReader.getLanguageById(OWN_TEXT);
    showPlace(line, ownName(), ownEntry?.rank ?? 0, ownEntry?.damage);
    fillRewards(line.getChild('lst_rewards'), ownReward(false));
    this.view.getChild('lst_paiming').numItems = numberSetting(PLACES_SETTING);
  }

  private drawPlace(index: number, row: UiOf<'AcEvent/boss_place'>): void {
    const place = WorldBossData.inst.worldBossRankAward[index];
    row.setPage('c_bg', index % 2);
    const name = place ? nameWithLegion(place) : TemplateReader.getLanguageById(Text.VACANT);
    showPlace(row, name, index + 1, place?.damage);
    fillRewards(row.getChild('lst_rewards'), WorldBossData.getRankAward(index + 1));
    const area = row.getChild('img_bg');
    area.offAll(this);
    if (place) area.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: place.playerUid }));
  }
}
