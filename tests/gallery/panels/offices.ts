import { TemplateReader } from '../../../src/core/TemplateReader';
import { HeroTeamLogic } from '../../../src/hero/teams/HeroTeamLogic';
import { CharData } from '../../../src/player/CharData';
import { FuncMiss } from '../../../src/player/FuncMissProc';
import { PlayerLogic } from '../../../src/player/PlayerLogic';
import type { Init } from '../../../src/proto/codec';
import type { Messages } from '../../../src/generated/proto/messages';
import { decode } from '../../../src/proto/Proto';
import { CityData } from '../../../src/worldmap/CityData';
import { CityLogic } from '../../../src/worldmap/CityLogic';
import { postsOf, teamsFor } from '../../../src/worldmap/seatRules';
import { WorldMapData } from '../../../src/worldmap/WorldMapData';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';
import { legion } from './legion';

const NAMES = ['[WLF]Wei Lan', '[STM]Marcus Tullius', 'Corelneth', 'City Guard', '[OTH]Ysolde', 'City Guard'];
const HEROES = [1001, 1009, 1012, 1102, 1203];
const CITY = 4;
const OWN = 2;

const message = <K extends keyof Messages>(name: K, fields: Init<Messages[K]>): Messages[K] =>
  Object.assign(decode(name, new Uint8Array()), fields) as Messages[K];

const team = (number: number) =>
  [...HEROES.map((id, i) => `${id}_${42 - i}_0_${3 + (i % 4)}_${10 * number + i}_0`), 240_000 - 30_000 * number].join(
    '|',
  );

/** The player holds an office in the fourth of twelve cities. */
function offices(): void {
  const own = heroes().map(({ uid }) => uid);
  legion();
  const now = CharData.time * 1000;
  WorldMapData.getMaxCityClearanceId = () => 12;
  WorldMapData.getCityIsClearance = () => true;
  const cities = TemplateReader.getTemplateArray(TemplateReader.CITY).filter(({ id }) => id < 1000);
  CityLogic.recvCityPosCommon(
    message('ProtoCityPos.CityPosCommonResp', {
      type: 0,
      cityInfos: cities.map((city) => ({
        cityId: city.id,
        grace: city.id % 4 ? 0 : 101,
        units: postsOf(city).map((post, i) => {
          const isOwn = city.id === CITY && i === OWN;
          const row = TemplateReader.getTemplateById(TemplateReader.CITYOFFICER, post)!;
          return message('ProtoCityPos.CityPosUnit', {
            playerUid: BigInt(isOwn ? CharData.playerUid : 30 + i),
            name: isOwn ? `[WLF]${CharData.charName}` : NAMES[i],
            fake: NAMES[i] === 'City Guard' && !isOwn ? 1 : 0,
            iconStr: `${HEROES[i % 5]}:0:0:103`,
            ownTime: BigInt(Math.floor(now - 7_200_000)),
            changeTime: BigInt(Math.floor(now - 1_500_000)),
            buffStr: isOwn ? `3011|${Math.floor(now + 900_000)}` : '',
            initHeroStr: Array.from({ length: teamsFor(row) }, (_, number) => team(number)).join(','),
            heroHpStr: '1_0,3_4000',
            pl: 1240,
            factionId: i < 2 ? 5 : 0,
          });
        }),
      })),
      playerInfo: message('ProtoCityPos.PlayerPosInfo', {
        recoverTimes: 2,
        deadHeros: '1001,1006,1016',
        ownReward: '3:20819:45',
      }),
    }),
  );
  CityData.inst.CityInfos = CityData.inst.CitySimpleInfos.map(({ units }) => [...units]);
  const missions = new FuncMiss();
  const proc = (s: bigint, p: bigint) => ({ unit: { s, p } });
  missions.update({ miss: { 102: { proc: [proc(1n, 2400n), proc(0n, 0n), proc(0n, 31n)] } } });
  PlayerLogic.funcMissDt.CityOfficerLevel = missions;
  for (let i = 0; i < 5; i++) HeroTeamLogic.inst.m_aryTeam[210_001 + i] = [...own, -1].join();
}

const post = (cityId: number, index: number) => {
  const CityTm = TemplateReader.getTemplateById(TemplateReader.CITY, cityId)!;
  const OfficerTm = TemplateReader.getTemplateById(TemplateReader.CITYOFFICER, postsOf(CityTm)[index])!;
  return { CityTm, OfficerTm, CityIndex: index, aryGropu: [2, 1, 3, 4, 5].slice(0, teamsFor(OfficerTm)) };
};

export const panels: PanelSamples = {
  MAP_CITY_OFFICER: () => (offices(), { tab: CITY }),
  MAP_CITY_OFFICER_MESSAGE: () => (offices(), { cityId: CITY, index: 0 }),
  'MAP_CITY_OFFICER_MESSAGE.own': () => (offices(), { cityId: CITY, index: OWN }),
  MAP_CITY_OFFICER_BUFF: () => (offices(), { tab: CITY }),
  MAP_CITY_OFFICER_TAB: () => offices(),
  MAP_CITY_OFFICER_BATTLE: () => (offices(), post(CITY, OWN)),
  'MAP_CITY_OFFICER_BATTLE.five': () => (offices(), post(17, 0)),
  COMMON_BATTLE_REVIVE: () => offices(),
  MAP_REPUTATION_MAIN: () => offices(),
  MAP_REPUTATION_UP: () => (offices(), { oldLv: 103, newLv: 201 }),
  MAP_CITY_HERO_SHOW: () => ({ heroID: 1009 }),
};
