import {
  drum,
  flute,
  harp,
  horn,
  inHall,
  type Instrument,
  pitch,
  rattle,
  silence,
  strings,
  stroke,
  type Track,
} from './synth';

const INSTRUMENTS: Record<string, [play: Instrument, loud: number]> = {
  flute: [flute, 0.15],
  horn: [horn, 0.1],
  harp: [harp, 0.3],
  strings: [strings, 0.1],
};

/** Notes with their length in beats, "-" for a rest: "A4:2 C5 E5". `|` separates bars and has no effect. */
type Melody = [instrument: string, notes: string];

/** A section of a piece, with its own melodies and accompaniment. */
interface Section {
  /** One chord for each bar: "Am", "F". */
  chords: string;
  melody: Melody[];
  /** Harp notes of a bar, as indexes into the tones of its chord. "-" is a rest. */
  pluck?: string;
  /** Drums of a bar: "D" is a deep drum, "d" a higher one, and "x" a tambourine. */
  beat?: string;
  /** Whether deep strings play on every eighth note. */
  drive?: boolean;
  /** Volume of the held chords. */
  pad?: number;
  /** Volume of the whole section, 1 by default. */
  volume?: number;
}

interface Piece {
  /** Beats per minute. The whole piece must last full seconds, because the client repeats it by seconds. */
  tempo: number;
  /** Beats per bar. */
  bar: number;
  sections: Section[];
}

const HOME_THEME =
  'D5:2 B4 | A4:2 F#4 | G4:1.5 A4:.5 B4 | G4:2 E4 | D5 B4 D5 | A4:1.5 B4:.5 A4 | G4 E4 G4 | A4:3 | B4:1.5 C5:.5 B4 | D5:2 B4 | C5:1.5 B4:.5 G4 | B4:2 G4 | E5:1.5 D5:.5 C5 | D5:2 B4 | A4 F#4 A4 | G4:3';
const HOME_CHORDS = 'G D Em C G D C D Em Bm C G C G D G';

/** Music by the names that the list of scenes and the tables use. Scenes where players stay long have long pieces. */
export const MUSIC: Record<string, Piece> = {
  login: {
    tempo: 80,
    bar: 4,
    sections: [
      {
        chords: 'Am F C G Am F C G F G Am Em',
        pad: 0.6,
        pluck: '02413142',
        beat: 'D-----d-',
        melody: [
          [
            'horn',
            'A4:2 C5 E5 | C5:2 A4:2 | G4:2 C5 E5 | D5:3 B4 | E5:2 C5 A4 | A4 C5 F5:2 | E5:2 C5:2 | D5:2 B4:2 | C5:2 A4 C5 | B4 D5 G5:2 | E5:3 C5 | B4:4',
          ],
        ],
      },
    ],
  },
  home: {
    tempo: 96,
    bar: 3,
    sections: [
      {
        chords: HOME_CHORDS,
        pad: 0.45,
        pluck: '024354',
        beat: 'd--x-x',
        melody: [['flute', HOME_THEME]],
      },
      // The horn sings, and the flute answers at the end of its phrases.
      {
        chords: 'Em C G D Em C Am D C D Bm Em C G Am D',
        pad: 0.45,
        pluck: '0-2435',
        beat: 'd--x--',
        melody: [
          [
            'horn',
            'B4:2 G4 | C5:1.5 B4:.5 G4 | D5:2 B4 | A4:3 | B4:2 E5 | E5:1.5 D5:.5 C5 | C5 A4 C5 | D5:3 | G4:1.5 A4:.5 C5 | A4:1.5 B4:.5 D5 | F#4 B4 D5 | E5:2 B4 | C5 E5 C5 | B4 D5 B4 | A4:1.5 B4:.5 C5 | D5:3',
          ],
          ['flute', '-:9 | - D5 F#5 | -:9 | - A5 F#5 | -:9 | E5 G5 B5 | -:9 | F#5 A5 F#5'],
        ],
      },
      {
        chords: HOME_CHORDS,
        pad: 0.55,
        pluck: '024354',
        beat: 'D-xd-x',
        melody: [
          ['flute', HOME_THEME],
          [
            'horn',
            'B3:3 | A3:3 | G3:3 | C4:3 | B3:2 D4 | F#4:2 D4 | E4:2 C4 | D4:3 | G4:2 E4 | F#4:2 D4 | E4:2 G4 | D4:3 | G4:2 E4 | B3:2 D4 | D4:2 A3 | B3:3',
          ],
        ],
      },
      {
        chords: 'C G Am Em C G D D C G Am Em C D G G',
        pad: 0.6,
        pluck: '0-2-4-',
        volume: 0.7,
        melody: [
          ['harp', 'E5:3 | D5:2 B4 | C5:3 | B4:3 | G4:2 C5 | B4:2 D5 | A4:3 | F#4:2 A4 | -:24'],
          ['flute', '-:24 | E5:2 G5 | D5:3 | C5:2 E5 | B4:3 | C5:1.5 D5:.5 E5 | D5:2 A4 | B4:3 | -:3'],
        ],
      },
    ],
  },
  map: {
    tempo: 96,
    bar: 4,
    sections: [
      {
        chords: 'Dm C Bb F Gm Dm C Am Dm C Bb F Gm C Bb Am',
        pad: 0.45,
        pluck: '02435342',
        beat: 'D--xd-x-',
        melody: [
          [
            'flute',
            'D5:1.5 E5:.5 F5:2 | E5 C5 G4:2 | D5:1.5 C5:.5 Bb4:2 | A4:2 C5:2 | Bb4 D5 G5:1.5 F5:.5 | F5:2 D5:2 | E5:1.5 D5:.5 C5:2 | C5 E5 A4:2 | A4 D5 F5:2 | G5:1.5 F5:.5 E5:2 | F5 D5 Bb4:2 | C5 F5 A5:2 | G5:1.5 F5:.5 D5:2 | E5 G5 E5:2 | D5 F5 D5:1.5 C5:.5 | C5 E5 A4:2',
          ],
          ['horn', '-:32 | D4:4 | C4:4 | Bb3:4 | A3:2 C4:2 | Bb3:4 | C4:2 E4:2 | D4:4 | C4:2 A3:2'],
        ],
      },
      {
        chords: 'F C Dm Bb F C Bb C F Am Bb F Gm Dm Bb C',
        pad: 0.5,
        pluck: '0243',
        beat: 'D-xdD-x-',
        melody: [
          [
            'horn',
            'A4:1.5 Bb4:.5 C5:2 | E5:2 C5:2 | D5:1.5 E5:.5 F5:2 | D5:3 Bb4 | C5:2 A4 F4 | G4:1.5 A4:.5 G4:2 | D4 F4 Bb4:2 | C5:4 | A4:1.5 Bb4:.5 C5:2 | E5:2 C5 A4 | D5 F5 D5:2 | C5:3 A4 | Bb4:1.5 A4:.5 G4:2 | F4 A4 D5:2 | D5 C5 Bb4:2 | E4 G4 C5:2',
          ],
          ['flute', '-:28 | - G5 E5 C5 | F5:4 | A5:4 | F5:2 Bb5:2 | A5:4 | D5:2 G5:2 | F5:4 | F5:2 D5:2 | E5:4'],
        ],
      },
      {
        chords: 'Dm Bb F C Gm Dm Bb A Dm Bb Gm A',
        pad: 0.6,
        pluck: '0-2-4-2-',
        volume: 0.7,
        melody: [
          ['harp', 'A4:2 D5:2 | F5:3 D5 | C5:4 | E5:2 C5:2 | D5:3 Bb4 | A4:4 | Bb4:2 D5:2 | C#5:4 | -:16'],
          ['flute', '-:32 | D5:2 F5:2 | D5:4 | Bb4:2 G4:2 | A4:4'],
        ],
      },
      // The march begins again.
      {
        chords: 'Dm Dm C C Bb Bb Gm A',
        pad: 0.5,
        drive: true,
        beat: 'D---d-d-',
        volume: 1.3,
        melody: [['horn', 'D4:4 | F4:2 A4:2 | G4:4 | E4:2 G4:2 | F4:2 Bb4:2 | D5:4 | Bb4:2 G4:2 | A4:4']],
      },
    ],
  },
  field: {
    tempo: 112,
    bar: 4,
    sections: [
      {
        chords: 'Am G D Am C G Am Em F C D Am F G Am Am',
        pad: 0.4,
        pluck: '0243',
        beat: 'D-xdD-x-',
        melody: [
          [
            'horn',
            'A4:1.5 B4:.5 C5:2 | B4:2 G4:2 | F#4 A4 D5:2 | C5:2 A4:2 | E5:1.5 D5:.5 C5:2 | D5 B4 G4:2 | A4:2 C5 E5 | E5:2 B4:2 | F4 A4 C5:2 | E5:2 G4:2 | F#4:1.5 A4:.5 D5:2 | E5 C5 A4:2 | C5 A4 F4:2 | B4 D5 G4:2 | A4:4 | A4:2 -:2',
          ],
        ],
      },
      {
        chords: 'C G Am F C G F G Am Em F C Dm F G G',
        pad: 0.45,
        pluck: '02435342',
        beat: 'd-x-d-x-',
        melody: [
          [
            'flute',
            'G4:1.5 A4:.5 C5:2 | D5:2 B4 G4 | C5:1.5 D5:.5 E5:2 | C5:2 A4:2 | E5:1.5 D5:.5 C5 E5 | D5 G5 D5:2 | A4 C5 F5:2 | G5:2 D5:2 | E5:1.5 D5:.5 C5 A4 | B4:2 G4 B4 | A4 C5 F5:2 | E5:3 C5 | D5 F5 D5 A4 | C5:2 A4 C5 | B4 D5 G5:2 | D5:2 B4:2',
          ],
          ['horn', '-:32 | A3:2 C4:2 | B3:4 | C4:2 A3:2 | G3:4 | A3:2 D4:2 | C4:4 | D4:2 B3:2 | G3:2 B3:2'],
        ],
      },
      {
        chords: 'Am F C G Am F C Em F C Dm E',
        pad: 0.6,
        pluck: '0-2-4-2-',
        volume: 0.7,
        melody: [
          [
            'harp',
            'E5:3 C5 | A4:4 | G4:2 C5:2 | D5:4 | C5:2 E5:2 | F5:2 C5:2 | E5:4 | B4:4 | C5:2 A4:2 | G4:4 | F4:2 A4:2 | G#4:2 B4:2',
          ],
        ],
      },
      {
        chords: 'Am G F G Am C D D F F G G',
        pad: 0.45,
        drive: true,
        beat: 'D--xd-x-',
        volume: 1.3,
        melody: [
          [
            'horn',
            'A4:3 C5 | B4:2 G4:2 | A4:3 C5 | D5:4 | E5:2 C5:2 | G4:2 E5:2 | F#4 A4 D5:2 | D5:2 A4:2 | C5:3 A4 | F4 A4 C5:2 | B4:2 D5:2 | B4:4',
          ],
        ],
      },
    ],
  },
  301: {
    tempo: 120,
    bar: 4,
    sections: [
      {
        chords: 'Dm Dm Bb C Dm F C Dm Gm Dm Bb F Gm C Am Dm',
        drive: true,
        pad: 0.4,
        beat: 'D-xdD-dx',
        melody: [
          [
            'horn',
            'D4:1.5 E4:.5 F4:2 | A4:3 F4 | D4 F4 Bb4:2 | G4:3 E4 | F4:1.5 G4:.5 A4:2 | C5:2 A4:2 | G4 E4 C4:2 | D4:4 | D5:1.5 C5:.5 Bb4:2 | A4:2 F4:2 | F4 Bb4 D5:2 | C5:3 A4 | Bb4 D5 G4:2 | E4 G4 C5:2 | A4 C5 E4:2 | D4:4',
          ],
        ],
      },
    ],
  },
  302: {
    tempo: 144,
    bar: 4,
    sections: [
      {
        chords: 'Em Em C D Em G D Em Am Em C G Am D Em Em Bm Em',
        drive: true,
        pad: 0.35,
        beat: 'D-dxD-Dd',
        melody: [
          [
            'horn',
            'E4:3 F#4 | G4:2 B4:2 | C5:3 B4 | A4:2 F#4:2 | G4:2 B4 E5 | D5:4 | A4:2 D4 F#4 | E4:4 | C5:2 A4 C5 | B4:2 G4:2 | E4 G4 C5:2 | B4:2 D5:2 | C5 E5 A4:2 | F#4 A4 D5:2 | B4:2 G4 B4 | E5:4 | D5:2 B4 F#4 | E4:4',
          ],
        ],
      },
    ],
  },
};

/** Volume of notes that do not begin a bar. The first note of a bar has the volume 1. */
const USUAL_ACCENT = 0.85;

/** Half tones from the root of a major chord and of a minor chord ("m") to its third and fifth. */
const TRIADS: Record<string, [third: number, fifth: number]> = { '': [4, 7], m: [3, 7] };

/**
 * The six tones of a chord such as "Am" over two octaves, in hertz: root, third and fifth, and again an octave higher.
 */
function tones(chord: string, octave: number): number[] {
  const [, root, minorSign] = /^([A-G][#b]?)(m?)$/.exec(chord)!;
  const rootHertz = pitch(`${root}${octave}`);
  const halfTonesFromRoot = [0, ...TRIADS[minorSign], 12, 12 + TRIADS[minorSign][0], 12 + TRIADS[minorSign][1]];
  return halfTonesFromRoot.map((halfTones) => rootHertz * 2 ** (halfTones / 12));
}

/** Reads a melody such as "A4:2 C5 | E5". A note without a number lasts one beat. */
export const beatsOf = (notes: string): [note: string, beats: number][] =>
  notes
    .split(/[\s|]+/)
    .filter(Boolean)
    .map((note) => {
      const [name, beats = '1'] = note.split(':');
      return [name, Number(beats)];
    });

/** Plays the deep notes of a bar that starts at `start` seconds: strings on every eighth note, or two harp notes. */
function playBass(track: Track, { tempo, bar: beatsPerBar }: Piece, chord: string, start: number, drive = false): void {
  const secondsPerBeat = 60 / tempo;
  const [root, , fifth] = tones(chord, 2);
  if (!drive) {
    const middleBeat = Math.floor(beatsPerBar / 2);
    harp(track, start, secondsPerBeat, root, 0.3);
    harp(track, start + middleBeat * secondsPerBeat, secondsPerBeat, fifth, 0.3);
    return;
  }
  for (let eighth = 0; eighth < beatsPerBar * 2; eighth++) {
    const note = eighth % 4 === 3 ? fifth : root;
    const isOnBeat = eighth % 2 === 0;
    stroke(track, start + (eighth * secondsPerBeat) / 2, 0.2, note, isOnBeat ? 0.16 : 0.1);
  }
}

/** Plays a drum or a tambourine by its sign in `Section.beat`. */
function playDrum(track: Track, at: number, sign: string): void {
  if (sign === 'x') rattle(track, at, 0.07);
  else if (sign === 'D') drum(track, at, 0.42, 62);
  else drum(track, at, 0.22, 82);
}

/** Plays the bass, the held chord, the harp and the drums of a bar that starts at `start` seconds. */
function playBar(track: Track, piece: Piece, section: Section, chord: string, start: number): void {
  const { pad: chordVolume, pluck: harpNotes, beat: drums, drive } = section;
  const secondsPerBeat = 60 / piece.tempo;
  const barSeconds = piece.bar * secondsPerBeat;
  /** Plays the signs of a pattern, which divide the bar evenly. "-" is a rest. */
  const playPattern = (pattern: string, playSign: (sign: string, at: number, accent: number) => void) =>
    [...pattern].forEach((sign, i) => {
      if (sign !== '-') playSign(sign, start + (i * barSeconds) / pattern.length, i ? USUAL_ACCENT : 1);
    });
  playBass(track, piece, chord, start, drive);
  const chordTones = tones(chord, 3);
  if (chordVolume)
    for (const tone of chordTones.slice(0, 3)) strings(track, start, barSeconds - 0.1, tone, 0.1 * chordVolume);
  if (harpNotes)
    playPattern(harpNotes, (sign, at, accent) =>
      harp(track, at, secondsPerBeat / 2, chordTones[Number(sign)], 0.19 * accent),
    );
  if (drums) playPattern(drums, (sign, at) => playDrum(track, at, sign));
}

/** Plays a melody that starts at `start` seconds. */
function playMelody(track: Track, piece: Piece, [instrument, notes]: Melody, start: number): void {
  const secondsPerBeat = 60 / piece.tempo;
  const [instrumentSound, volume] = INSTRUMENTS[instrument];
  let beat = 0;
  for (const [note, beats] of beatsOf(notes)) {
    const accent = beat % piece.bar ? USUAL_ACCENT : 1;
    // A note ends a little early, so that the next one can be heard as a new note.
    if (note !== '-')
      instrumentSound(
        track,
        start + beat * secondsPerBeat,
        beats * secondsPerBeat * 0.92,
        pitch(note),
        volume * accent,
      );
    beat += beats;
  }
}

/** Plays a whole piece: in each section its chords and drums bar by bar, then its melodies above them. */
export function play(piece: Piece): Track {
  const barSeconds = (piece.bar * 60) / piece.tempo;
  const barsOf = ({ chords }: Section) => chords.split(' ').length;
  const bars = piece.sections.reduce((sum, section) => sum + barsOf(section), 0);
  const track = silence(bars * barSeconds);
  let start = 0;
  for (const section of piece.sections) {
    const { chords, melody, volume = 1 } = section;
    // As long as the whole piece, because the last notes of a section fade during the next one.
    const sectionTrack = silence(bars * barSeconds);
    chords.split(' ').forEach((chord, i) => playBar(sectionTrack, piece, section, chord, start + i * barSeconds));
    for (const notes of melody) playMelody(sectionTrack, piece, notes, start);
    sectionTrack.forEach((value, i) => (track[i] += volume * value));
    start += barsOf(section) * barSeconds;
  }
  return inHall(track, 0.3);
}
