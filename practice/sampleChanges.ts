/** The files that every sample pull request changes. */
export const sampleChanges = [
  {
    filename: 'src/documents/pageBreaks.ts',
    status: 'modified',
    additions: 3,
    deletions: 2,
    patch: `@@ -18,9 +18,10 @@ export function pageBreaks(rows: Row[], page: PageSize): number[] {
   const breaks: number[] = [];
-  let room = page.height;
+  let room = page.height - page.heading;
   rows.forEach((row, index) => {
     if (row.height > room) {
       breaks.push(index);
-      room = page.height;
+      // The next page repeats the heading.
+      room = page.height - page.heading;
     }
     room -= row.height;
   });`,
  },
  {
    filename: 'src/documents/pageBreaks.test.ts',
    status: 'added',
    additions: 8,
    deletions: 0,
    patch: `@@ -0,0 +1,8 @@
+import { expect, test } from 'vitest';
+import { pageBreaks } from './pageBreaks';
+
+test.each([31, 32, 64, 65])('%i rows all appear once', (count) => {
+  const rows = Array.from({ length: count }, () => ({ height: 20 }));
+  const breaks = pageBreaks(rows, { height: 660, heading: 40 });
+  expect(breaks).toHaveLength(Math.ceil(count / 31) - 1);
+});`,
  },
  { filename: 'docs/images/invoice.png', status: 'modified', additions: 0, deletions: 0 },
  {
    filename: 'docs/invoices.md',
    previous_filename: 'docs/invoice.md',
    status: 'renamed',
    additions: 1,
    deletions: 1,
    patch: `@@ -12,3 +12,3 @@
 ## 改ページ
-明細は1ページに32行まで入ります。
+明細は1ページに31行まで入り、続きは次のページの見出しの下から始まります。
 合計は最後のページにだけ載ります。`,
  },
];
