/** Median time of a call in milliseconds, after the code was compiled. */
export function measure(call: () => void, rounds = 15, ms = 40): number {
  let calls = 0;
  for (const end = performance.now() + ms * 4; performance.now() < end;) {
    call();
    calls++;
  }
  // Fast calls run in groups of ten, so that reading the clock hardly counts.
  const callsPerCheck = calls > 40 ? 10 : 1;
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    let count = 0;
    const start = performance.now();
    while (performance.now() - start < ms) {
      for (let i = 0; i < callsPerCheck; i++) call();
      count += callsPerCheck;
    }
    times.push((performance.now() - start) / count);
  }
  return times.sort((a, b) => a - b)[rounds >> 1];
}
