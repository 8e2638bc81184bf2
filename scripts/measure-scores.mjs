// Sends a score sheet of 10,001 rows as the browser does, first for students whom nobody knows yet, then for the same ones:
//   node scripts/measure-scores.mjs http://127.0.0.1:4173 session=…
const ROWS = 10_001;
/**
 * 10,001 rows make 51 requests, the last with a single row.
 */
const CHUNK = 200;
const [origin, cookie] = process.argv.slice(2);
const GRADES = '/api/kelvo/v1/grades';

/**
 * Success is read from `ok` in the JSON body, not from the HTTP status, so each answer must be
 * JSON, failures included.
 */
async function send(method, path, body) {
  const headers = { cookie, ...(body && { 'content-type': 'application/json' }) };
  const answer = await fetch(origin + path, { method, headers, body: body && JSON.stringify(body) });
  const { ok, data, error } = await answer.json();
  if (!ok) throw new Error(`${method} ${path}: ${error.message}`);
  return data;
}

/**
 * A step that throws prints no time and ends the script, because nothing here catches it.
 */
async function measure(step, act) {
  const from = performance.now();
  const result = await act();
  console.log(`${step.padEnd(34)} ${((performance.now() - from) / 1000).toFixed(2).padStart(6)} s`);
  return result;
}

/**
 * The start time goes into the names and codes, to tell the classes and exams of one run from
 * those of another.
 */
const run = Date.now();
const name = `成绩${run % 100_000}`;
const { id: classGroupId } = await send('POST', '/api/kelvo/v1/roster/classes', { name, code: `2026-${name}` });
/**
 * Both rounds send these same rows. The raw scores run from 0 to 100 and start again, which keeps
 * them within the full score of 100.
 */
const rows = Array.from({ length: ROWS }, (_, index) => ({
  rowNumber: index + 2,
  fullName: `学生${index}`,
  classGroupId,
  className: name,
  identifiers: { schoolStudentNo: String(index + 1) },
  scoreStatus: 'PRESENT',
  scores: { raw: index % 101 },
  items: [],
}));

console.log(`\nscores of ${ROWS} students`);
// The order matters: the round called new is the one that brings the students in, and the second
// finds them there. Each round has an exam and an import of its own.
for (const [turn, who] of ['new', 'known'].entries()) {
  const exam = { code: `B${run}-${turn}`, title: name, academicYear: '2026-2027', termName: '第一学期' };
  const subject = { occurredOn: '2026-11-10', subjectCode: 'MATH', subjectName: '数学', fullScore: 100 };
  const { id: examId } = await send('POST', `${GRADES}/exams`, { ...exam, ...subject });
  const source = { sourceFilename: 'bench.xlsx', sourceFingerprint: 'a'.repeat(64) };
  const { id } = await send('POST', `${GRADES}/exams/${examId}/imports`, source);
  await measure(`${who}: sent in parts of ${CHUNK}`, async () => {
    for (let at = 0; at < ROWS; at += CHUNK) {
      await send('PUT', `${GRADES}/imports/${id}/rows`, { rows: rows.slice(at, at + CHUNK) });
    }
  });
  // Checking waits until the last part has been sent, and committing waits for the check.
  await measure(`${who}: checked`, () => send('POST', `${GRADES}/imports/${id}/precheck`));
  await measure(`${who}: committed`, () => send('POST', `${GRADES}/imports/${id}/commit`));
  await measure(`${who}: read in pages`, async () => {
    // Offsets 0 to 10,000 make 21 pages, the last with one score.
    for (let offset = 0; offset < ROWS; offset += 500) {
      await send('GET', `${GRADES}/exams/${examId}/scores?limit=500&offset=${offset}`);
    }
  });
}
