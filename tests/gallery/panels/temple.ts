import { ARTIFACTS, SITES } from '../../../src/court/artifactRules';
import { DrumSpectrumDt } from '../../../src/court/DrumSpectrumDt';
import { TempleArtifactLogic } from '../../../src/court/TempleArtifactLogic';
import { TempleData } from '../../../src/court/TempleData';
import { TemplateReader } from '../../../src/core/TemplateReader';
import { CharData } from '../../../src/player/CharData';
import { decode } from '../../../src/proto/Proto';
import type { PanelSamples } from '../panels';
import { bag } from './bag';

const of = <T extends object>(type: Parameters<typeof decode>[0], fields: T) =>
  Object.assign(decode(type, new Uint8Array()), fields) as never;

/** Some stones are set into artifacts and some are in the bag. There are two beasts, and a drum with musical scores. */
export function temple(): void {
  bag();
  const kinds = [4, 1, 2, 3, 1, 2, 1, 1, 1, 2, 3, 4, 5, 6, 1, 2];
  TempleArtifactLogic.WeaponInfoInit(
    of('ProtoWeapon.WeaponGetInfoResp', {
      lv: 12,
      powerInfo: ARTIFACTS.map((id, i) => ({
        id,
        power: 1200 + 310 * i,
        skillId: 5100000 + id,
        lv: i ? 1 : 4,
        rank: i ? 0 : 2,
        propMap: i ? {} : { atk: 300, def: 120, maxhp: 40 },
      })),
      weaponInfos: ARTIFACTS.flatMap((id) =>
        SITES.map((site) => ({ weaponId: id + site, stoneUid: BigInt(id === 100 && site < 4 ? site : 0) })),
      ),
      stoneInfos: kinds.map((funid, i) => ({
        stoneUid: BigInt(i + 1),
        stoneLv: 1 + (i < 3 ? 2 : i % 4),
        stoneExp: i === 1 ? 12 : 0,
        funid,
      })),
    }),
  );
  const scores = new DrumSpectrumDt();
  scores.init(
    of('ProtoPlayer.PlayerOperateZhanguMusicScoreResp', {
      musicScoreInfos: '23:110100,9:111111,4:000000,0:000000,0:000000,50:000000',
      sign: '1:1:1:0:0:1',
    }),
  );
  TempleData.drumSpectrumDt = scores;
  Object.assign(CharData, {
    m_DrumLv: 2,
    m_DrumPower: 5400,
    m_actMountId: [11, 12],
    m_selMountId: 12,
    m_mountIdx: 14,
    m_mountExp: 5,
    m_mountSkillAry: [3, 1],
    m_mountStar: { 11: 2 },
  });
}

const shows =
  (fields: Record<string, unknown> | (() => Record<string, unknown>) = {}) =>
  () => {
    temple();
    return typeof fields === 'function' ? fields() : fields;
  };

export const panels: PanelSamples = {
  TEMPLE_TEMPLE: shows(),
  TEMPLE_INFO: shows({ idx: 0 }),
  TEMPLE_ARTIFACT_DETAIL: shows({ id: 100, idx: 1 }),
  TEMPLE_ARTIFACT_PROPS: shows(),
  TEMPLE_ARTIFACT_STONE_INFO: shows({ inlayStoneUID: 2, bagStoneUID: 8, site: 102 }),
  TEMPLE_REFRESH_PROPS: shows(() => ({
    templeData: TemplateReader.getTemplateById('TempleWeapon', 100),
    templePowerData: TempleArtifactLogic.getSkillByIdx(100),
  })),
  TEMPLE_DRUMSPECTRUM: shows({ tab: 1 }),
  TEMPLE_DRUMSPECTRUM_SKILL: shows({ tab: 1, param: '0:2' }),
  TEMPLE_DRUMSPECTRUM_PROP: shows(),
  TEMPLE_SPECTRUMLAYER: shows({ tab: 1, param: '0' }),
  TEMPLE_SPECTRUM_ACT: shows({ tab: 4 }),
  TEMPLE_GODBEASTSKILLUP: shows({ site: 0, skillId: 4000021 }),
  TEMPLE_GODBEASTSKILLPOP: shows(() => ({
    arySkill: ['4000021', '4000022'],
    horseTemp: TemplateReader.getTemplateById('Horse', 12),
    actLv: [0, 1, 2, 3],
    maxLv: 10,
  })),
  TEMPLE_GODBEAST_EX_SKILLPOP: shows({ horseId: 11, star: 3 }),
  TEMPLE_GODBEASTLLLUSTRATION: shows(),
  TEMPLE_HORSE_STAR_UP: shows({ horseid: 11, star: 3 }),
};
