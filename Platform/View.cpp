#include "Platform/View.h"

#include <SDL_opengles.h>

#include "Platform/Window.h"

namespace Platform {

void View::Show() {
    RemoveLayer(*this);
    AddLayer(*this);
}

bool View::Covers(Point picture) const {
    return m_Frame.Contains(PictureToPhone(picture));
}

void View::Draw(Canvas& canvas) {
    // The inverse of PictureToPhone, whose rotation is inverted by transposing it.
    const Point origin = PictureToPhone({0, 0}), x = PictureToPhone({1, 0}), y = PictureToPhone({0, 1});
    const float rotation[4][4] = {{x.x - origin.x, y.x - origin.x, 0, 0},
                                  {x.y - origin.y, y.y - origin.y, 0, 0},
                                  {0, 0, 1, 0},
                                  {0, 0, 0, 1}};
    glPushMatrix();
    glMultMatrixf(&rotation[0][0]);
    glTranslatef(-origin.x, -origin.y, 0);
    DrawContents(canvas);
    glPopMatrix();
}

}  // namespace Platform
