import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { Requests } from '../../core/Requests';
import { TemplateReader } from '../../core/TemplateReader';
import { Proto, type Reply } from '../../proto/Proto';
import { HeroData } from '../heroes/HeroData';

const { API } = Proto;
const EMPTY_TEAM = [0, 0, 0, 0, 0, 0];

/** The saved teams by battle type. Each is a text with the uids of the heroes in the six positions of the team. */
export class HeroTeamLogic {
  static readonly inst = new HeroTeamLogic();

  m_aryTeam: Record<number, string> = {};

  static init(teams: Record<string, string>): void {
    HeroTeamLogic.inst.m_aryTeam = { ...teams };
  }

  static sendSaveHeroTeam({ formationID, strHeroList }: { formationID: number; strHeroList: string }): void {
    Requests.send(
      API.ProtoCampaign_CampaignBatsetupReq,
      { type: formationID, heroStr: strHeroList },
      { once: formationID },
    );
  }

  static recvSaveHeroTeam({ type, heroStr }: Reply<'ProtoCampaign_CampaignBatsetupReq'>): void {
    HeroTeamLogic.inst.m_aryTeam[type] = heroStr;
    GameEventManager.event(GameEventType.HERO_TEAM_UPDATE, type);
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignBatsetupReq);
  }

  static sendRebirth(heroStrs: string, cityId: number, groupUid: readonly number[] = []): void {
    Requests.send(API.ProtoCityWar_CityWarReviveHeroReq, { heroStrs, cityId, groupUid: [...groupUid] }, { once: true });
  }

  static recvRebirth(reply: Reply<'ProtoCityWar_CityWarReviveHeroReq'>): void {
    GameEventManager.event(GameEventType.HERO_TEAM_REVIVE_HERO, [reply]);
  }

  /** Template ids of the heroes in the order of the team's six positions, 0 for an empty position. */
  static getHeroTeam(battleType: number): number[] {
    const savedUids = HeroTeamLogic.inst.m_aryTeam[battleType];
    const isSaved = Number(TemplateReader.getTemplateById(TemplateReader.FORMATION, battleType)?.save) === 1;
    if (!savedUids || !isSaved) return [...EMPTY_TEAM];
    return savedUids.split(',').map((uid) => (Number(uid) > 0 ? HeroData.HeroUidToId(uid) : 0));
  }

  /** Receives the strongest players whose best team contains a certain hero. */
  static recvLineUps(reply: Reply<'ProtoCampaign_CampaignGetArenaHeroReq'>): void {
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignGetArenaHeroReq, reply);
  }
}
