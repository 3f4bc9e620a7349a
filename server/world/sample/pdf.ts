/** A page of plain Latin text as the smallest PDF that every viewer opens. */
export function pdf(title: string, lines: string[]): Buffer {
  // Brackets delimit a PDF string, so they and the backslash are escaped: "a (b)" becomes "a
  // \(b\)".
  const shown = (text: string) => text.replace(/[\\()]/g, '\\$&');
  // Each Td moves from the start of the line before. The title stands at height 760, the first
  // line at 760 - 14 - 18 = 728, and each further one 18 lower.
  const text = [
    `BT /F1 20 Tf 72 760 Td (${shown(title)}) Tj /F1 11 Tf 0 -14 Td`,
    ...lines.map((line) => `0 -18 Td (${shown(line)}) Tj`),
    'ET',
  ].join('\n');
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</F1 5 0 R>>>>>>',
    `<</Length ${text.length}>>stream\n${text}\nendstream`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
  ];
  let file = '%PDF-1.4\n';
  // The cross-reference table needs the byte offset of each object. Characters can be counted
  // instead, since latin1 writes one byte for each. The first object begins at 9, right after the
  // header, and every entry must be exactly 20 bytes long.
  const offsets = objects.map((object, at) => {
    const offset = file.length;
    file += `${at + 1} 0 obj${object}endobj\n`;
    return `${String(offset).padStart(10, '0')} 00000 n \n`;
  });
  const table = file.length;
  file += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${offsets.join('')}`;
  file += `trailer<</Size ${objects.length + 1}/Root 1 0 R>>\nstartxref\n${table}\n%%EOF\n`;
  return Buffer.from(file, 'latin1');
}
