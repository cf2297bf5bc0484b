import { startDashboard } from '../e2e/harness/dashboard.ts';

const dashboard = await startDashboard();
try {
  const ada = await dashboard.service.signUp('ada');
  for (const theme of ['dark', 'light'] as const) {
    const page = await dashboard.open(ada, '/manage-resources', {
      theme,
      viewport: { width: 1280, height: 860 },
    });
    page.on('console', (m) => m.type() === 'error' && console.log('CONSOLE', m.text().slice(0, 500)));
    page.on('pageerror', (m) => console.log('ERR', m.message));
    await page.getByRole('button', { name: 'Create Snippet' }).click();
    await page.locator('.ProseMirror').waitFor();
    await page.locator('.ProseMirror').click();
    await page.keyboard.type('Dear ');
    await page.getByRole('button', { name: 'Add Replacement' }).click();
    await page.keyboard.type('first name');
    await page.screenshot({ path: `/tmp/win-form1-${theme}.png` });
    await page.keyboard.press('Enter');
    await page.keyboard.type(', ');
    await page.getByRole('button', { name: 'Add Choice' }).click();
    await page.waitForTimeout(600);
    await page.keyboard.type('firstname');
    await page.screenshot({ path: `/tmp/win-form2-${theme}.png` });
    await page.keyboard.press('Control+a');
    await page.keyboard.type('greeting');
    await page.getByLabel('Option name').fill('Formal');
    await page.locator('[data-choice-dialog] .ProseMirror').click();
    await page.keyboard.type('Yours sincerely');
    await page.getByRole('button', { name: 'Save' }).last().click();
    await page.waitForTimeout(400);
    await page.screenshot({ path: `/tmp/win-form3-${theme}.png` });
    await page.keyboard.type('Casual');
    await page.getByRole('button', { name: 'Save' }).last().click();
    await page.waitForTimeout(500);
    await page.screenshot({ path: `/tmp/win-form4-${theme}.png` });
    await page.close();
  }
} finally {
  await dashboard.stop();
}
