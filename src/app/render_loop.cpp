#include "app/render_loop.h"

#include <QOffscreenSurface>
#include <QOpenGLContext>
#include <QOpenGLFunctions>
#include <QQuickWindow>

static bool drawsWithoutCard()
{
    QOffscreenSurface surface;
    surface.create();
    QOpenGLContext context;
    if (!context.create() || !context.makeCurrent(&surface))
        return false;
    const QByteArray renderer(reinterpret_cast<const char *>(context.functions()->glGetString(GL_RENDERER)));
    return renderer.contains("llvmpipe") || renderer.contains("softpipe");
}

RenderLoop::RenderLoop()
{
    constexpr char choice[] = "QSG_RENDER_LOOP";
    if (qEnvironmentVariableIsSet(choice) || !drawsWithoutCard())
        return;
    qputenv(choice, "basic");
    QQuickWindow::setDefaultAlphaBuffer(true); // they share a context, which the splash needs with one
    const QQuickWindow first;                  // for which Qt reads the choice, and then keeps to it
    qunsetenv(choice);                         // programs that we start would inherit it
}
